import { noticeAudiences, noticePriorities } from "./constants/notices";
import {
  boolean,
  date,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  object,
  oneOf,
  queryFlag,
  text,
  timestamp,
  uuid,
} from "./fields";
import { get, post } from "./operation";

export const noticeSchema = object({
  id: uuid(),
  title: text(),
  body: text(),
  priority: oneOf(noticePriorities),
  audience: oneOf(noticeAudiences),
  pinned: boolean(),
  /** The last day on which the notice is shown. Null only for old notices. */
  expiresOn: date().nullable(),
  /** The name of the staff member who posted the notice. */
  postedBy: text(),
  postedAt: timestamp(),
});
export type Notice = Infer<typeof noticeSchema>;

export const createNoticeInputSchema = object({
  title: text({ min: 1, max: 200 }),
  body: text({ min: 1, max: 4000 }),
  priority: oneOf(noticePriorities).default("Normal"),
  audience: oneOf(noticeAudiences).default("all"),
  pinned: boolean().default(false),
  expiresOn: date(),
});

/** With `history`, the list also contains expired notices. */
export const listNoticesQuerySchema = object({ history: queryFlag().default(false) });

export const noticeOperations = {
  "notices.create": post("/v1/notices", createNoticeInputSchema, noticeSchema),
  "notices.list": get("/v1/notices", listNoticesQuerySchema, itemsSchema(noticeSchema)),
  "notices.delete": post("/v1/notices/delete", idSchema, emptyOutputSchema),
};

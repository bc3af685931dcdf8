import { noticeAudiences, noticePriorities } from "./choices/notices";
import {
  boolean,
  date,
  emptyOutputSchema,
  idSchema,
  itemsOf,
  object,
  oneOf,
  type Read,
  text,
  timestamp,
  trueFlag,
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
  /** The last day on the board. Only old notices lack one. */
  expiresOn: date().nullable(),
  /** A person's name. */
  postedBy: text(),
  postedAt: timestamp(),
});
export type Notice = Read<typeof noticeSchema>;

export const createNoticeInputSchema = object({
  title: text({ min: 1, max: 200 }),
  body: text({ min: 1, max: 4000 }),
  priority: oneOf(noticePriorities).default("Normal"),
  audience: oneOf(noticeAudiences).default("all"),
  pinned: boolean().default(false),
  expiresOn: date(),
});

/** With `history` the list also holds the notices that have expired. */
export const listNoticesQuerySchema = object({ history: trueFlag().default(false) });

export const noticeOperations = {
  "notices.create": post("/v1/notices", createNoticeInputSchema, noticeSchema),
  "notices.list": get("/v1/notices", listNoticesQuerySchema, itemsOf(noticeSchema)),
  "notices.delete": post("/v1/notices/delete", idSchema, emptyOutputSchema),
};

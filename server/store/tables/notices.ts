import { type Notice, noticeSchema } from "@/contract/notices";
import { shownAs, table } from "./table";

export interface NoticeRecord extends Omit<Notice, "postedBy"> {
  posterId: string;
}

export const noticeTables = {
  notices: table(shownAs<NoticeRecord>(noticeSchema), {
    noun: "notice",
    name: "title",
    order: "-postedAt",
    resource: "notices",
  }),
};

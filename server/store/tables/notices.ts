import { type Notice, noticeSchema } from "@/contract/notices";
import { table, withRecordType } from "./table";

export interface NoticeRecord extends Omit<Notice, "postedBy"> {
  posterId: string;
}

export const noticeTables = {
  notices: table(withRecordType<NoticeRecord>(noticeSchema), {
    noun: "notice",
    name: "title",
    order: "-postedAt",
    resource: "notices",
  }),
};

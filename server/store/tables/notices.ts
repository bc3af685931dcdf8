import { type Notice, noticeSchema } from "@/contract/notices";
import { storedAs, table } from "./table";

export interface NoticeRecord extends Omit<Notice, "postedBy"> {
  posterId: string;
}

export const noticeTables = {
  notices: table(storedAs<NoticeRecord>(noticeSchema), {
    noun: "notice",
    name: "title",
    order: "-postedAt",
    resource: "notices",
  }),
};

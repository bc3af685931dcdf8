import type { NoticeRecord } from "@server/store/tables/notices";
import type { DemoFirm } from "./demoFirm";

type NoticeFields = Pick<NoticeRecord, "title" | "body" | "priority" | "audience" | "pinned">;

const NOTICES: [
  name: string,
  postedTime: [days: number, time: string],
  daysUntilExpiry: number,
  notice: NoticeFields,
][] = [
  [
    "Nisha Kulkarni",
    [-1, "18:40"],
    2,
    {
      title: "GST portal closed at night",
      body: "Maintenance runs from 11 pm to 6 am for three nights. File what is due before you leave the office.",
      priority: "Urgent",
      audience: "all",
      pinned: true,
    },
  ],
  [
    "Ravi Iyer",
    [-1, "17:15"],
    9,
    {
      title: "Peer review next week",
      body: "The reviewers look at the audit files of the last financial year. Please complete your working papers.",
      priority: "Important",
      audience: "all",
      pinned: false,
    },
  ],
  [
    "Farhan Qureshi",
    [-2, "11:05"],
    5,
    {
      title: "Plan the articled trainees' rotation",
      body: "Tell me by Friday whom you can take over from the next quarter on.",
      priority: "Normal",
      audience: "managers",
      pinned: false,
    },
  ],
  [
    "Ravi Iyer",
    [-20, "10:00"],
    -6,
    {
      title: "New visiting cards",
      body: "They are at the reception. Please take yours.",
      priority: "Normal",
      audience: "all",
      pinned: false,
    },
  ],
];

export function fillNotices({ recordsAs, getStaffMember, dayFromToday, timestampAt }: DemoFirm): void {
  for (const [name, postedTime, daysUntilExpiry, notice] of NOTICES) {
    const postedAt = timestampAt(...postedTime);
    const posterId = getStaffMember(name).id;
    recordsAs(name, postedAt).add("notices", {
      ...notice,
      posterId,
      postedAt,
      expiresOn: dayFromToday(daysUntilExpiry),
    });
  }
}

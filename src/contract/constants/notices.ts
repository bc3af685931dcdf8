export const noticePriorities = ["Normal", "Important", "Urgent"] as const;
export type NoticePriority = (typeof noticePriorities)[number];

export const noticeAudiences = ["all", "managers", "teams"] as const;
export type NoticeAudience = (typeof noticeAudiences)[number];

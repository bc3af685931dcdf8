import { defineHandlers } from "@server/api/defineHandlers";
import { canSignIn, getGrantedScope, getStaffRights, resolveScope } from "@server/api/rights";
import type { Firm } from "@server/store/firm";
import { Refusal, refuseField } from "@server/store/refusal";
import type { NoticeRecord } from "@server/store/tables/notices";
import type { StaffMember } from "@server/store/tables/team";
import type { StaffFilter } from "@server/store/visibility";
import type { Notice, noticeOperations } from "@/contract/notices";

const describe = (firm: Firm, { posterId, ...notice }: NoticeRecord): Notice => ({
  ...notice,
  postedBy: firm.namesById("staff").get(posterId) ?? "",
});

/** Whether a notice is for a staff member. The audience "teams" is the team of the person who posts the notice. */
function isInAudience(
  firm: Firm,
  { audience, posterId }: Pick<NoticeRecord, "audience" | "posterId">,
  member: StaffMember,
): boolean {
  if (audience === "all") return true;
  // All who can approve requests are managers, whatever their role is called.
  if (audience === "managers")
    return getGrantedScope(getStaffRights(firm, member), "attendanceLeave:approve") !== undefined;
  const team = resolveScope(firm, "team", posterId);
  return team === "all" || team.has(member.id);
}

const isPostedBy = (staff: StaffFilter, { posterId }: NoticeRecord) => staff === "all" || staff.has(posterId);

export const notices = defineHandlers<typeof noticeOperations>({
  "notices.create": {
    right: "noticeManagement:create",
    run: ({ firm, caller, clock, live }, input) => {
      // Readers would be notified of a notice that has already expired, but wouldn't find it in their list.
      if (input.expiresOn < clock.today()) {
        refuseField("expiresOn", "This day is in the past. Choose today or a later day.");
      }
      const newNotice = { ...input, posterId: caller.id, postedAt: clock.now() };
      const readers = firm
        .list("staff")
        .filter(
          (member) => member.id !== caller.id && canSignIn(member) && isInAudience(firm, newNotice, member),
        );
      if (input.audience !== "all" && readers.length === 0) {
        refuseField("audience", "No colleague would see this notice. Choose all staff instead.");
      }
      const notice = firm.add("notices", newNotice);
      live.sendNotification(
        readers.map(({ id }) => id),
        {
          kind: "notice.posted",
          title: `Notice: ${notice.title}`,
          body: notice.body,
          target: { kind: "home" },
        },
      );
      return describe(firm, notice);
    },
  },
  "notices.list": {
    right: "anyStaff",
    run: ({ firm, caller, rights, clock }, { history }) => {
      const today = clock.today();
      const manageableStaff = resolveScope(
        firm,
        getGrantedScope(rights, "noticeManagement:delete") ?? "own",
        caller.id,
      );
      const visibleNotices = firm
        .list("notices")
        .filter(({ expiresOn }) => history || expiresOn === null || expiresOn >= today)
        .filter((notice) => isPostedBy(manageableStaff, notice) || isInAudience(firm, notice, caller))
        .sort((a, b) => Number(b.pinned) - Number(a.pinned));
      return { items: visibleNotices.map((notice) => describe(firm, notice)) };
    },
  },
  "notices.delete": {
    right: "noticeManagement:delete",
    run: ({ firm, staffInScope }, { id }) => {
      if (!isPostedBy(staffInScope(), firm.getOrThrow("notices", id))) {
        throw new Refusal("forbidden", "You don't have the right to delete this person's notices.");
      }
      firm.remove("notices", id);
      return {};
    },
  },
});

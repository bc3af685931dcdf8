import { defineHandlers } from "@server/api/defineHandlers";
import { checkNotDecidingForSelf } from "@server/api/rights";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { refuseField } from "@server/store/refusal";
import type { RecordOf } from "@server/store/tables";
import {
  type TaskFeedback,
  type taskFeedbackOperations,
  upsertTaskFeedbackInputSchema,
} from "@/contract/taskFeedback";

const describe = (firm: Firm, feedback: RecordOf<"taskFeedback">): TaskFeedback => ({
  ...feedback,
  employeeName: firm.namesById("staff").get(feedback.employeeId),
});

export const taskFeedback = defineHandlers<typeof taskFeedbackOperations>({
  "taskFeedback.list": {
    right: "task:view",
    run: ({ firm }, { taskId }) => {
      firm.getOrThrow("tasks", taskId);
      return { items: firm.list("taskFeedback", { taskId }).map((feedback) => describe(firm, feedback)) };
    },
  },
  "taskFeedback.upsert": {
    right: "task:edit",
    run: ({ firm, caller }, { taskId, employeeId, role, rating, feedback, madeOf }) => {
      checkNotDecidingForSelf(caller, employeeId, "rate yourself");
      const existingFeedback = firm
        .list("taskFeedback", { taskId })
        .find((other) => other.employeeId === employeeId && other.role === role);
      checkEditConflict(upsertTaskFeedbackInputSchema, madeOf, existingFeedback ?? {}, { rating, feedback });
      const logDetails = {
        summary: `rated the work of ${firm.nameOf("staff", employeeId)} on the task ${firm.nameOf("tasks", taskId)}`,
      };
      if (existingFeedback)
        return describe(
          firm,
          firm.edit("taskFeedback", existingFeedback.id, { rating, feedback }, logDetails),
        );
      if (!rating) return refuseField("rating", "Choose a rating.");
      return describe(
        firm,
        firm.add("taskFeedback", { taskId, employeeId, role, rating, feedback }, logDetails),
      );
    },
  },
});

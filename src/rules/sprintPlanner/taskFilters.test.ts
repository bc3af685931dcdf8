import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { filterOptions, taskFiltersAfterSelection } from "./taskFilters";

const task = (
  assigneeId: string | undefined,
  clientId: string,
  serviceId: string | undefined,
  name: string,
) => ({ assigneeId, clientId, serviceId, name, businessName: `Client ${clientId}` }) as Task;
const tasks = [
  task("meera", "2", "gst", "GSTR-3B"),
  task("meera", "1", undefined, "Notice"),
  task("arjun", "3", "gst", "GSTR-1"),
  task(undefined, "3", "audit", "Audit"),
];

test("each filter only offers values of tasks that match the filters before it", () => {
  const values = (chosen: Parameters<typeof filterOptions>[1]) =>
    Object.values(filterOptions(tasks, chosen)).map((options) => options.slice(1).map(({ label }) => label));
  expect(values({ member: "meera" })).toEqual([
    // The ids are shown, because these tasks contain no names.
    ["arjun", "meera"],
    ["Client 1", "Client 2"],
    ["gst"],
    ["GSTR-3B", "Notice"],
  ]);
  expect(values({ member: "meera", client: "1" })[3]).toEqual(["Notice"]);
  expect(taskFiltersAfterSelection("client", "1")).toEqual({ client: "1", service: "", task: "" });
});

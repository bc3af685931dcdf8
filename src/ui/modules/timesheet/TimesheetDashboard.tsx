import { useCallback, useState } from "react";
import type { TimesheetLog } from "@/contract/timesheet";
import { type DragRange, slotBounds, slotToTimeString } from "@/rules/timesheet/timeSlots";
import { usePermissions } from "@/ui/data/authStore";
import { PillRadioGroup } from "@/ui/kit/fields/PillRadioGroup";
import { TabBody } from "@/ui/kit/TabBody";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { LogTimesheetEntryDialog } from "./LogTimesheetEntryDialog";
import { OwnTimesheet } from "./OwnTimesheet";
import { ALL_USERS, StaffMemberFilter, TeamTimesheet } from "./TeamTimesheet";
import { TimesheetToolbar } from "./TimesheetToolbar";
import { PERIOD_OPTIONS, type Period, rangeFor, shiftAnchor } from "./timesheetRange";
import { useTimeSelection } from "./useTimeSelection";
import { useTodayInIndia } from "./useTodayInIndia";

const MY_VIEW = "My view";
const TEAM_VIEW = "Team view";
const VIEWS = [MY_VIEW, TEAM_VIEW] as const;

/** The user's own timesheet, or those of all staff members for one day. */
export function TimesheetDashboard() {
  const { can } = usePermissions();
  const canSeeOthers = can("timesheet", "view");
  const canLogTime = can("timesheet", "create");
  const [view, setView] = useState<(typeof VIEWS)[number]>(MY_VIEW);
  const isTeamView = view === TEAM_VIEW && canSeeOthers;
  const [teamUserFilter, setTeamUserFilter] = useState(ALL_USERS);
  const [period, setPeriod] = useState<Period>("Weekly");
  const today = useTodayInIndia();
  const [anchor, setAnchor] = useStateWithDefault(today);
  const shownPeriod = isTeamView ? "Daily" : period;
  const { from, to } = rangeFor(shownPeriod, anchor);

  const [dialog, setDialog] = useState<{ log?: TimesheetLog }>();
  /** The time that the user has selected last. Entries that are added with the button start with it too. */
  const [initialValues, setInitialValues] = useState<Pick<TimesheetLog, "date" | "startTime" | "endTime">>();
  const openDialogForRange = useCallback((range: DragRange) => {
    const [startTime, endTime] = slotBounds(range).map(slotToTimeString);
    setInitialValues({ date: range.day, startTime, endTime });
    setDialog({});
  }, []);
  const openDialogForLog = useCallback((log: TimesheetLog) => setDialog({ log }), []);
  const { dragRange, selectionHandlers } = useTimeSelection(openDialogForRange);

  return (
    <TabBody>
      <TimesheetToolbar
        from={from}
        to={to}
        anchor={anchor}
        onAnchorChange={setAnchor}
        onToday={() => setAnchor(today)}
        onMovePeriod={(direction) => setAnchor(shiftAnchor(shownPeriod, anchor, direction))}
        dragRange={dragRange}
        onAdd={() => setDialog({})}
      >
        {isTeamView ? (
          <StaffMemberFilter day={from} value={teamUserFilter} onValueChange={setTeamUserFilter} />
        ) : (
          <PillRadioGroup
            aria-label="Period"
            options={PERIOD_OPTIONS}
            value={period}
            onValueChange={setPeriod}
          />
        )}
        {canSeeOthers && (
          <PillRadioGroup aria-label="View" options={VIEWS} value={view} onValueChange={setView} />
        )}
      </TimesheetToolbar>
      {isTeamView ? (
        <TeamTimesheet day={from} userFilter={teamUserFilter} />
      ) : (
        <OwnTimesheet
          from={from}
          to={to}
          dragRange={dragRange}
          selectionHandlers={selectionHandlers}
          onLogClick={canLogTime ? openDialogForLog : undefined}
        />
      )}
      {dialog && (
        <LogTimesheetEntryDialog
          {...dialog}
          initialValues={initialValues}
          canDelete={canLogTime}
          onClose={() => setDialog(undefined)}
        />
      )}
    </TabBody>
  );
}

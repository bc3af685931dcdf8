import { MyAttendance } from "./MyAttendance";

/** The firm's day: who is here, who is away, and the user's own punches. */
export const AttendanceDashboard = () => <MyAttendance />;

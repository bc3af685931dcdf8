// Exits, as after Ctrl+C, when npm is stopped by a signal. npm's shell doesn't forward signals on Debian, so this process
// would go on running.
if (process.env.npm_lifecycle_event) {
  const parentId = process.ppid;
  const timer = setInterval(() => {
    if (process.ppid === parentId) return;
    clearInterval(timer);
    process.kill(process.pid, "SIGINT");
  }, 1000);
  timer.unref();
}

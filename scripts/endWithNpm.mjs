// A signal to npm ends npm and its shell, which on Debian doesn't pass it on. What npm started then ends as at Ctrl+C.
if (process.env.npm_lifecycle_event) {
  const parent = process.ppid;
  const looking = setInterval(() => {
    if (process.ppid === parent) return;
    clearInterval(looking);
    process.kill(process.pid, "SIGINT");
  }, 1000);
  looking.unref();
}

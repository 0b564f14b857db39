const LOOK_EVERY_MS = 60_000;

/**
 * The runtime keeps the time zone in which it started, while the page follows whoever travels: at a month's end they would
 * disagree on the month, and reports would go out at the hours of home. It asks the system again when the variable that
 * could name another zone is removed.
 */
export function followTimeZone(): void {
  const look = () => {
    if (process.env.TZ === undefined) delete process.env.TZ;
  };
  setInterval(look, LOOK_EVERY_MS).unref();
}

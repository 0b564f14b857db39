/** Sets a program's clock, which goes on from there. */
export const clockOf = (today: string) => `
  const [Clock, started] = [Date, Date.now()];
  const now = () => Clock.now() - started + new Clock('${today}T12:00:00').getTime();
  globalThis.Date = class extends Clock {
    constructor(...args) { super(...(args.length ? args : [now()])); }
    static now = now;
  };`;

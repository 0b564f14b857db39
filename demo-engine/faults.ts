// Failures on purpose, so that the client's error paths can be tried against a real process.
import { z } from 'zod';

/** A call that fails: `path` is the beginning of the paths it concerns, `times` how often it happens (always if absent). */
export const failingCall = z.object({
  path: z.string(),
  method: z.string().optional(),
  times: z.number().optional(),
  status: z.number(),
  message: z.string().default('This call fails on purpose'),
});

export type FailingCall = z.infer<typeof failingCall>;

export class Faults {
  #calls: FailingCall[] = [];

  constructor(calls: FailingCall[]) {
    this.replace(calls);
  }

  replace(calls: FailingCall[]): void {
    this.#calls = calls.map(call => ({ ...call }));
  }

  /** The fault that this call meets, counted as used. */
  take(method: string, path: string): FailingCall | undefined {
    const fault = this.#calls.find(
      call => path.startsWith(call.path) && (!call.method || call.method === method) && call.times !== 0,
    );
    if (fault?.times) fault.times -= 1;
    return fault;
  }
}

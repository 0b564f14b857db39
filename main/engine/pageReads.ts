import { Emitter } from '#shell/emitter.ts';

let underWay = 0;
const served = new Emitter();

/** Notes that the user waits for an answer. */
export async function serveUser<Answer>(read: () => Promise<Answer>): Promise<Answer> {
  underWay += 1;
  try {
    return await read();
  } finally {
    underWay -= 1;
    if (underWay === 0) served.emit();
  }
}

/** For work in the background: waits until the user has all that was asked for. */
export async function untilUserIsServed(): Promise<void> {
  while (underWay > 0) {
    await new Promise<void>(resolve => {
      const stop = served.on(() => {
        stop();
        resolve();
      });
    });
  }
}

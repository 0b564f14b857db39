import { oneAfterAnother } from '#common/oneAfterAnother.ts';
import type { QanRequest } from './engineReads.ts';

export interface BackgroundReads {
  request: QanRequest;
  /** The user waits for it now: what is still to be read is read as fast as can be. */
  hurry(): void;
  /** Begins no more reads, unless the user waits for them. */
  end(): void;
}

/** Reads that nobody waits for: one at a time, each when the engine has nothing to do for the user. */
export function inBackground(request: QanRequest, untilQuiet: () => Promise<void>): BackgroundReads {
  let isAwaited = false;
  const awaited = Promise.withResolvers<void>();
  let hasEnded = false;
  const inOrder = oneAfterAnother();
  return {
    request: <Data>(...question: Parameters<QanRequest>) => {
      const read = async () => {
        if (!isAwaited) await Promise.race([untilQuiet(), awaited.promise]);
        if (hasEnded) throw new Error('The brief is not built any more');
        return request<Data>(...question);
      };
      return isAwaited ? read() : inOrder(read);
    },
    hurry: () => {
      isAwaited = true;
      awaited.resolve();
    },
    end: () => {
      hasEnded = !isAwaited;
    },
  };
}

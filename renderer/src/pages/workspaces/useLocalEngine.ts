import { useEffect, useState } from 'react';
import type { LocalEngineStatus } from '#bridge/localEngine.ts';

/** The state of this machine's engine; none until the host has told it. */
export function useLocalEngine(): LocalEngineStatus | null {
  const [status, setStatus] = useState<LocalEngineStatus | null>(null);
  useEffect(() => {
    let pushed = false;
    const stop = window.qan.localEngine.onStatusChanged(now => {
      pushed = true;
      setStatus(now);
    });
    // Without an answer the next change tells.
    window.qan.localEngine.getStatus().then(
      now => pushed || setStatus(now),
      () => undefined,
    );
    return () => {
      pushed = true;
      stop();
    };
  }, []);
  return status;
}

import { useState } from 'react';

/** What a button starts and what may fail: once at a time, and to be pressed again after a failure. */
export function useAttempt(work: () => Promise<unknown>) {
  const [state, setState] = useState<'idle' | 'busy' | 'failed'>('idle');
  const attempt = async () => {
    if (state === 'busy') return;
    setState('busy');
    try {
      await work();
      setState('idle');
    } catch (error) {
      console.warn('[workspace]', error);
      setState('failed');
    }
  };
  return { busy: state === 'busy', failed: state === 'failed', attempt: () => void attempt() };
}

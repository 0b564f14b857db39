import { useEffect, useState } from 'react';

/**
 * A state of the host: its first answer, then whatever it last told. If the first answer fails, the next change makes
 * up for it.
 */
export function useHostState<State>(
  ask: () => Promise<State>,
  follow: (listener: (state: State) => void) => () => void,
): State | undefined {
  const [state, setState] = useState<State>();
  useEffect(() => {
    let told = false;
    const stop = follow(now => {
      told = true;
      setState(now);
    });
    ask().then(
      answer => told || setState(answer),
      () => undefined,
    );
    return () => {
      told = true;
      stop();
    };
  }, [ask, follow]);
  return state;
}

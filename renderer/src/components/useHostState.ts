import { useEffect, useState } from 'react';

/** What the host last told of something, or its first answer until then. The next change makes up for a lost answer. */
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

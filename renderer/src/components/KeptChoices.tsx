import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';

const Kept = createContext<Map<string, unknown> | null>(null);

/**
 * Keeps what is chosen in the views within, which make room for a placeholder while another period loads. It ends with
 * this, unless it is `given` a place.
 */
export function KeptChoices({ given, children }: { given?: Map<string, unknown> | undefined; children: ReactNode }) {
  const [kept] = useState(() => given ?? new Map<string, unknown>());
  return <Kept value={kept}>{children}</Kept>;
}

/**
 * State that the view has again when it comes back. Views share what they call by the same name; without one it ends with
 * its view.
 */
export function useKeptState<State>(name: string | undefined, first: State) {
  const kept = useContext(Kept);
  const [state, setState] = useState(() => (name && kept?.has(name) ? (kept.get(name) as State) : first));
  useEffect(() => {
    if (name) kept?.set(name, state);
  }, [kept, name, state]);
  return [state, setState] as const;
}

import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';

const PAUSE_MS = 1200;
/** Whoever is this near to the end reads along. */
const NEAR_END_PX = 80;

export interface StartupLogsState {
  text: string;
  /** The latest request for them failed. */
  unavailable: boolean;
  /** For the element that scrolls them. */
  view: RefObject<HTMLPreElement | null>;
}

/** An engine's start-up log, read again and again while active; once after a failure. */
export function useStartupLogs(engineId: string, active: boolean, failed: boolean): StartupLogsState {
  const [text, setText] = useState('');
  const [unavailable, setUnavailable] = useState(false);
  const view = useRef<HTMLPreElement>(null);
  const follows = useRef(true);

  useEffect(() => {
    if (!active) return undefined;
    let stopped = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const load = async () => {
      const answer = await window.qan.localEngine.getStartupLogs(engineId).catch(() => null);
      if (stopped) return;
      // Measured before the new lines come: however many they are, they don't shake the reader off.
      follows.current = isNearEnd(view.current);
      setUnavailable(answer === null);
      if (answer !== null) setText(answer);
      if (!failed) timer = setTimeout(() => void load(), PAUSE_MS);
    };
    void load();
    return () => {
      stopped = true;
      clearTimeout(timer);
      follows.current = true;
    };
  }, [engineId, active, failed]);

  useLayoutEffect(() => {
    if (view.current && follows.current) view.current.scrollTop = view.current.scrollHeight;
  }, [text, active]);

  return { text, unavailable, view };
}

const isNearEnd = (view: HTMLElement | null) =>
  !view || view.scrollHeight - view.scrollTop - view.clientHeight < NEAR_END_PX;

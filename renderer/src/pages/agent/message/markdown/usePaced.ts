import { useEffect, useRef, useState } from 'react';

/** From so many characters on, reading a piece takes a good part of a frame. */
const LONG = 2000;
/** Milliseconds. */
const PACE = 100;

/** A text that grows: a long one comes ten times a second, so that the page has time for everything else. */
export function usePaced(text: string): string {
  const [shown, setShown] = useState(text);
  const latest = useRef(text);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => {
    latest.current = text;
    if (text.length <= LONG || text === shown) return;
    timer.current ??= setTimeout(() => {
      timer.current = undefined;
      setShown(latest.current);
    }, PACE);
  }, [text, shown]);
  useEffect(
    () => () => {
      clearTimeout(timer.current);
      timer.current = undefined;
    },
    [],
  );
  // While it was short, nothing of it was kept.
  return text.length > LONG && shown.length > LONG ? shown : text;
}

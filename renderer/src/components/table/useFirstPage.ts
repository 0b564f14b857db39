import { useEffectEvent, useLayoutEffect, useRef } from 'react';

/** Calls `onOpen` when the table is asked another question, but not when it is shown again. */
export function useFirstPage(question: string, onOpen: () => void) {
  const asked = useRef(question);
  const open = useEffectEvent(onOpen);
  useLayoutEffect(() => {
    if (asked.current === question) return;
    asked.current = question;
    open();
  }, [question]);
}

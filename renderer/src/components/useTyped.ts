import { useEffect, useState } from 'react';

const REST_MS = 350;

/** A text that is being typed, once the typing has rested: what the engine is asked by. */
export function useTyped(text: string): string {
  const [typed, setTyped] = useState(text);
  useEffect(() => {
    const timer = setTimeout(() => setTyped(text), REST_MS);
    return () => clearTimeout(timer);
  }, [text]);
  return typed;
}

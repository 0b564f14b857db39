import { useEffect, useRef } from 'react';
import { readAnew } from '#page/api/queryClient.ts';
import { useToday } from '#page/components/useToday.ts';

/** Reads everything anew when a day begins: the engine too says what is spent "this month", or was seen "today". */
export function useNewDay() {
  const today = useToday();
  const last = useRef(today);
  useEffect(() => {
    if (last.current === today) return;
    last.current = today;
    readAnew();
  }, [today]);
}

import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { useToday } from '#page/components/useToday.ts';

/** Reads everything anew when a day begins: the engine too says what is spent "this month", or was seen "today". */
export function useNewDay() {
  const queryClient = useQueryClient();
  const today = useToday();
  const last = useRef(today);
  useEffect(() => {
    if (last.current === today) return;
    last.current = today;
    void queryClient.invalidateQueries();
  }, [queryClient, today]);
}

import { useSearchParams } from 'react-router';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { initMonthRange, type MonthRange, readMonth } from '../months.ts';

/** The months on show. They stand in the address, so that they outlast a reload. */
export function useMonthRange(): [MonthRange, (start: string, end: string) => void] {
  const [params, setParams] = useSearchParams();
  const month = useCurrentMonth();
  const start = readMonth(params.get('start_month'));
  const end = readMonth(params.get('end_month'));
  const change = (from: string, to: string) =>
    setParams(
      now => {
        now.set('start_month', from);
        now.set('end_month', to);
        return now;
      },
      { replace: true },
    );
  return [start && end ? [start, end] : initMonthRange(month), change];
}

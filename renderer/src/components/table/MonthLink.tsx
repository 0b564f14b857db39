import { SquareArrowOutUpRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Badge } from '../Badge.tsx';

interface MonthLinkProps {
  /** A month or a day. */
  month: string;
  onOpen: (month: string) => void;
  /** What a click does; by default it opens the month's bill. */
  title?: string;
  /** How many parts its bill has. */
  count?: number;
}

/** Leads from a period of a history to its own bill, in another tab. */
export function MonthLink({ month, onOpen, title, count }: MonthLinkProps) {
  const { t } = useTranslation('bills');
  return (
    <span className="flex items-center gap-2">
      <button
        type="button"
        title={title ?? t('allocation.openMonthTab', { month })}
        onClick={() => onOpen(month)}
        className="group tnum flex items-center gap-1 font-medium underline-offset-4 hover:text-brand hover:underline"
      >
        {month}
        <SquareArrowOutUpRight
          aria-hidden
          className="size-3 opacity-0 group-hover:opacity-100 group-focus-visible:opacity-100"
        />
      </button>
      {count !== undefined && (
        <Badge variant="secondary" className="tnum select-none">
          {count}
        </Badge>
      )}
    </span>
  );
}

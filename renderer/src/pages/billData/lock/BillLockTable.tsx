import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '#page/components/IconButton.tsx';
import { useShortMonth } from '#page/components/useShortMonth.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { MonthCell } from './MonthCell.tsx';

interface BillLockTableProps {
  accountId: string;
  /** YYYY-MM each. */
  lockedMonths: readonly string[];
}

const FIRST_YEAR = 2000;
const MONTHS = Array.from({ length: 12 }, (_, index) => String(index + 1).padStart(2, '0'));

/** The months of a year, each of which can be locked. */
export function BillLockTable({ accountId, lockedMonths }: BillLockTableProps) {
  const { t, i18n } = useTranslation('bills');
  const shortMonth = useShortMonth();
  const [thisYear, month] = useCurrentMonth().split('-').map(Number) as [number, number];
  // Next year's first bill can be locked before it comes.
  const lastYear = month === 12 ? thisYear + 1 : thisYear;
  const [year, setYear] = useState(thisYear);
  const locked = lockedMonths.filter(each => each.startsWith(`${year}-`)).length;
  return (
    <div className="@container px-4 py-3">
      <div className="tnum mb-3 flex items-center gap-1">
        <IconButton label={t('management.prevYear')} disabled={year <= FIRST_YEAR} onClick={() => setYear(year - 1)}>
          <ChevronLeft aria-hidden />
        </IconButton>
        <span className="min-w-16 text-center font-medium">
          {i18n.language.startsWith('zh') ? `${year}年` : String(year)}
        </span>
        <IconButton label={t('management.nextYear')} disabled={year >= lastYear} onClick={() => setYear(year + 1)}>
          <ChevronRight aria-hidden />
        </IconButton>
        <span className="ml-auto text-caption text-muted-foreground">
          {t('management.lockedCount', { count: locked })}
        </span>
      </div>
      <div className="grid grid-cols-3 gap-2 @min-[440px]:grid-cols-4 @min-[680px]:grid-cols-6">
        {MONTHS.map(number => {
          const key = `${year}-${number}`;
          return (
            <MonthCell
              key={key}
              accountId={accountId}
              month={key}
              label={shortMonth(`${key}-01`)}
              locked={lockedMonths.includes(key)}
            />
          );
        })}
      </div>
    </div>
  );
}

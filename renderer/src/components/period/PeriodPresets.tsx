/*
 * Lists ready-made periods: groups from `periodPresets`, then the rolling ones, then the entry for
 * custom dates. Presets and rolling periods report their key through `onPick`, while the last
 * entry calls `onCustom`, which chooses nothing yet. The component has no state of its own; what
 * is marked follows from `value` and `custom`.
 */
import { useTranslation } from 'react-i18next';
import { parsePeriod, type PeriodKey } from '#common/period.ts';
import { cn } from '../classNames.ts';
import { useShortMonth } from '../useShortMonth.ts';
import { periodPresets, ROLLING_DAYS } from './presetPeriods.ts';
import { useToday } from '../useToday.ts';

interface PeriodPresetsProps {
  value: PeriodKey;
  /** The user picks dates of their own. */
  custom: boolean;
  onPick: (key: PeriodKey) => void;
  onCustom: () => void;
}

/**
 * The look shared by every entry of the list, so that presets, rolling periods and custom dates
 * are marked alike.
 */
const entry = (chosen: boolean) =>
  cn(
    'flex h-7 min-w-0 items-center justify-between gap-2 rounded-control px-2 text-left hover:bg-accent',
    chosen && 'bg-brand/16 font-medium hover:bg-brand/16',
  );

export function PeriodPresets({ value, custom, onPick, onCustom }: PeriodPresetsProps) {
  const { t, i18n } = useTranslation('bills');
  const shortMonth = useShortMonth();
  // Comparing normalised keys lets a preset be marked even if the value was written as the range
  // of the same days.
  const { key: chosen } = parsePeriod(value);
  // While custom dates are being picked, the value hasn't changed yet. Without the check of
  // `custom`, its preset would look pressed along with the custom entry.
  const isChosen = (key: PeriodKey) => key === chosen && !custom;
  return (
    <div className="shrink-0 border-rule p-2 max-sm:border-b sm:w-max sm:min-w-[200px] sm:border-r">
      {periodPresets(useToday(), i18n.language, shortMonth).map(group => (
        <div key={group[0].text} className="grid grid-cols-2 border-rule py-1 first:pt-0 sm:grid-cols-1 sm:border-b">
          {group.map(({ text, key, detail }) => (
            <button
              key={text}
              type="button"
              aria-pressed={isChosen(key)}
              className={entry(isChosen(key))}
              onClick={() => onPick(key)}
            >
              <span className="truncate">{t(`billOverview.period.${text}`)}</span>
              <span className="tnum shrink-0 text-[11px] font-normal text-muted-foreground">{detail}</span>
            </button>
          ))}
        </div>
      ))}
      <div className="px-2 pt-2 pb-1 text-[11px] text-muted-foreground">{t('billOverview.period.gRolling')}</div>
      <div className="grid grid-cols-4 gap-1 sm:grid-cols-2">
        {ROLLING_DAYS.map(days => {
          // Names a length, not dates: 30 gives `last-30d`, whose days move along with today.
          const key = `last-${days}d`;
          return (
            <button
              key={days}
              type="button"
              aria-pressed={isChosen(key)}
              className={cn(entry(isChosen(key)), 'justify-center px-1 text-caption', !isChosen(key) && 'bg-secondary')}
              onClick={() => onPick(key)}
            >
              {t('billOverview.period.days', { n: days })}
            </button>
          );
        })}
      </div>
      <button type="button" aria-pressed={custom} className={cn(entry(custom), 'mt-1 w-full')} onClick={onCustom}>
        {t('billOverview.period.custom')}
      </button>
    </div>
  );
}

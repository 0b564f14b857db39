import { CalendarDays, Lock, LockOpen, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { AllocationService } from '#page/api/AllocationService.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { HelpTip } from '#page/components/HelpTip.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { useSave } from '#page/components/useSave.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { tellFailure } from '../tellFailure.ts';
import { useRulesetRefresh } from '../useRulesetRefresh.ts';
import { isException, isLocked, type MonthsState } from './monthRules.ts';

interface MonthBarProps {
  domainId: string;
  rulesetId: string;
  state: MonthsState;
  month: string;
  setMonth: (month: string) => void;
  /** The account is divided by resource, alike in all months. */
  resource: boolean;
}

/** Which allocation a month uses, and whether it can still change. */
export function MonthBar({ domainId, rulesetId, state, month, setMonth, resource }: MonthBarProps) {
  const { t } = useTranslation('bills');
  const thisMonth = useCurrentMonth();
  const refresh = useRulesetRefresh(domainId, rulesetId);
  const locked = isLocked(state, month);
  const custom = isException(state, month) && !resource;
  const { save: run } = useSave(
    async (write: () => Promise<unknown>, _saved: string) => {
      await write();
      // The bar tells what the engine answers, so it must have answered before the toast says that it is done.
      await refresh({ hasBegun: true });
    },
    { saved: (_result, _write, saved) => saved, failed: tellFailure },
  );
  const setApart = (apart: boolean) => {
    if (apart === custom) return;
    void run(
      () => AllocationService[apart ? 'addException' : 'removeException'](domainId, rulesetId, month),
      t(apart ? 'allocation.edit.madeException' : 'allocation.edit.restored', { month }),
    );
  };
  const lock = () =>
    void run(
      () => AllocationService.lock(domainId, rulesetId, month, !locked),
      t(locked ? 'allocation.edit.unlockedMonth' : 'allocation.edit.lockedMonth', { month }),
    );
  const Icon = locked ? Lock : CalendarDays;
  return (
    <div
      className={cn(
        'flex min-h-10 flex-wrap items-center gap-x-3 gap-y-1 border-b px-3 py-1',
        locked
          ? 'border-border bg-foreground/6'
          : custom
            ? 'border-warning/30 bg-warning/10'
            : 'border-brand/30 bg-brand/8',
      )}
    >
      <Icon
        aria-hidden
        className={cn('size-4', locked ? 'text-muted-foreground' : custom ? 'text-warning' : 'text-brand')}
      />
      <span className="tnum font-semibold">{month}</span>
      {resource ? (
        <span className="text-muted-foreground">{t('allocation.edit.barResource')}</span>
      ) : (
        <>
          <span className="text-muted-foreground">{t('allocation.edit.monthUses')}</span>
          <div className="flex rounded-control border border-border bg-background p-px">
            {[false, true].map(apart => (
              <button
                key={String(apart)}
                type="button"
                aria-pressed={apart === custom}
                disabled={locked}
                className={cn(
                  'h-6 rounded-[5px] px-2.5 text-caption disabled:opacity-50',
                  apart === custom ? 'bg-card font-medium shadow-sm ring-1 ring-border' : 'text-muted-foreground',
                )}
                onClick={() => setApart(apart)}
              >
                {t(apart ? 'allocation.edit.useCustom' : 'allocation.edit.useGeneral')}
              </button>
            ))}
          </div>
          <HelpTip text={t('allocation.edit.tipUses', { month })} className="whitespace-pre-line" />
        </>
      )}
      <div className="ml-auto flex items-center gap-2">
        {(locked || month <= thisMonth) && (
          <>
            <Button variant={locked ? 'default' : 'secondary'} size="sm" className="h-7" onClick={lock}>
              {locked ? <Lock aria-hidden /> : <LockOpen aria-hidden />}
              {t(locked ? 'allocation.edit.lockedLabel' : 'allocation.edit.lockLabel')}
            </Button>
            <HelpTip text={t(locked ? 'allocation.edit.hintLocked' : 'allocation.edit.hintLock', { month })} />
            <span aria-hidden className="h-4 w-px bg-border" />
          </>
        )}
        <IconButton label={t('allocation.edit.backAll')} onClick={() => setMonth('')}>
          <X aria-hidden />
        </IconButton>
      </div>
    </div>
  );
}

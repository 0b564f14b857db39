/*
 * Draws the row that shows and edits the default scope of the next question: whose costs, which
 * month, and a report that goes along. It holds no scope of its own. Each edit hands a complete
 * new scope to `onChange`, and the row changes once the parent passes that scope back in. The
 * clear button appears only while the scope differs from the default, and the badge only while the
 * scope carries `from`.
 */
import { FileText, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import type { ReferenceReport } from '#page/app/context/agent/prompts.ts';
import { badgeVariants } from '#page/components/Badge.tsx';
import { PeriodPicker } from '#page/components/period/PeriodPicker.tsx';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { DEFAULT_SCOPE, isDefault } from './homeScope.ts';
import { WhoPicker } from './WhoPicker.tsx';

interface ScopeBarProps {
  scope: HomeScope;
  /**
   * Gets a whole scope, never a patch. Period edits spread the current scope, so `from` is still
   * in it when it arrives here; the parent decides whether it stays.
   */
  onChange: (scope: HomeScope) => void;
  /** Goes with the next question. */
  report: ReferenceReport | null;
  /**
   * Separate from `onChange` because the report isn't part of the scope: clearing the scope leaves
   * the report in place.
   */
  onRemoveReport: () => void;
}

/** What the next question is about unless it says otherwise. */
export function ScopeBar({ scope, onChange, report, onRemoveReport }: ScopeBarProps) {
  const { t } = useTranslation('agent');
  // Read on every render since hooks can't be called conditionally, though only the button that
  // adds a period uses it. With a period of '' that button shows, and a click sets this month.
  const month = useCurrentMonth();
  // A scope with id `acc-1` and no name is shown as `acc-1`; the label for all accounts is
  // translated, so it isn't taken from the scope.
  const who = scope.kind === 'all' ? t('homeScope.allAccounts') : (scope.name ?? scope.id ?? '');
  return (
    <div className="@container/scope flex min-w-0 flex-wrap items-center gap-2 text-[13px]">
      <WhoPicker scope={scope} who={who} onChange={onChange} />
      {scope.period ? (
        <PeriodPicker
          compact
          className="[&_button]:h-7"
          value={scope.period}
          onChange={period => onChange({ ...scope, period })}
        />
      ) : (
        <button
          type="button"
          className="h-7 rounded-control border border-dashed border-muted-foreground/50 px-2.5 text-muted-on-shell transition-colors duration-150 hover:bg-accent hover:text-foreground"
          onClick={() => onChange({ ...scope, period: month })}
        >
          {t('homeScope.addPeriod')}
        </button>
      )}
      {!isDefault(scope) && (
        <button
          type="button"
          title={t('homeScope.clearHint')}
          className="flex h-7 items-center gap-1.5 rounded-control px-2 text-muted-on-shell transition-colors duration-150 hover:bg-accent hover:text-foreground"
          onClick={() => onChange(DEFAULT_SCOPE)}
        >
          <X aria-hidden className="size-3.5" />
          {t('homeScope.clear')}
        </button>
      )}
      {scope.from && <span className={badgeVariants({ variant: 'warning' })}>{t('homeScope.fromBills')}</span>}
      {report && <ReportChip report={report} onRemove={onRemoveReport} />}
      <span className="ml-auto hidden truncate text-caption text-muted-foreground @min-[740px]/scope:block">
        {t('homeScope.hint')}
      </span>
    </div>
  );
}

/** A report that goes with the next question. */
export function ReportChip({ report, onRemove }: { report: ReferenceReport; onRemove: () => void }) {
  // Has its own translation hook because it is exported and can stand outside the bar. Long titles
  // are cut at the chip's width, and the tooltip holds the full one.
  const { t } = useTranslation('agent');
  return (
    <span className="flex h-7 max-w-[260px] min-w-0 items-center gap-1.5 rounded-control bg-secondary pr-1 pl-2 text-caption">
      <FileText aria-hidden className="size-3.5 shrink-0 text-muted-on-shell" />
      <span className="truncate" title={report.title}>{`${t('scope.report')} · ${report.title}`}</span>
      <button
        type="button"
        aria-label={t('scope.remove')}
        title={t('scope.remove')}
        className="grid size-5 shrink-0 place-items-center rounded text-muted-on-shell hover:bg-accent hover:text-foreground"
        onClick={onRemove}
      >
        <X aria-hidden className="size-3.5" />
      </button>
    </span>
  );
}

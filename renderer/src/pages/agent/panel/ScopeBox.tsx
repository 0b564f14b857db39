/*
 * Shows above the input what the next question will carry, and lets the user choose how much of
 * the page that is. It keeps no state: the mode goes out through `onMode`, and the panel answers
 * with the `context` that is left under it. The chips are drawn from that context, so they follow
 * the mode.
 */
import { useTranslation } from 'react-i18next';
import { groupLabel } from '#page/api/groupLabel.ts';
import type { ReferenceReport } from '#page/app/context/agent/prompts.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { Select } from '#page/components/Select.tsx';
import { ReportChip } from '../scope/ScopeBar.tsx';
import type { ContextMode } from './contextFor.ts';

interface ScopeBoxProps {
  mode: ContextMode;
  onMode: (mode: ContextMode) => void;
  /** The page beside the panel has told what it shows. */
  hasView: boolean;
  /** What the mode leaves of that. */
  context: ViewContext | undefined;
  /**
   * Independent of the mode: it is shown, and can be removed, even when the page is left out.
   */
  report: ReferenceReport | null;
  onRemoveReport: () => void;
}

/** What goes with the next question. */
export function ScopeBox({ mode, onMode, hasView, context, report, onRemoveReport }: ScopeBoxProps) {
  const { t } = useTranslation(['agent', 'bills']);
  const label = t('scope.label');
  // Without a context all of these are undefined and `filters` is empty, so no chips are drawn.
  const { scope, period, groupBy, filters = [], ruleset } = context ?? {};
  // An organisation's bill is grouped by what its own tables call so.
  const allocated = groupBy === 'group' || groupBy === 'unit';
  // "unit" is looked up as `bills:allocation.unit`, whereas "service" or "tag::team" goes through
  // `groupLabel`. Without a grouping it stays undefined and is dropped below.
  const group = groupBy && (allocated ? t(`bills:allocation.${groupBy}`) : groupLabel(groupBy));
  // From the widest to the narrowest, with missing or empty parts left out: scope "Shop", no
  // period and one filter "Region: eu" give two chips.
  const chips = [scope, period, group, ...filters, ruleset].filter(text => !!text);
  return (
    <div className="flex min-w-0 flex-col gap-1.5 px-3 pt-2 pb-2.5 text-caption">
      <div className="flex flex-wrap items-center justify-between gap-x-2">
        <div className="flex items-center gap-2">
          <span className="text-muted-on-shell">{label}</span>
          <Select
            ariaLabel={label}
            className="h-6 w-auto gap-1 bg-transparent px-1 text-caption font-medium"
            menuClassName="w-auto"
            value={mode}
            onChange={onMode}
            options={[
              { value: 'view', label: t('panel.followPage') },
              { value: 'scope', label: t('panel.currentScope'), disabled: !hasView },
              { value: 'all', label: t('bills:scope.allAccounts'), disabled: !hasView },
              { value: 'none', label: t('panel.noScope') },
            ]}
          />
        </div>
        <span className="text-muted-foreground">{t(`panel.${mode}Hint`)}</span>
      </div>
      {chips.length > 0 && (
        <ul className="flex flex-wrap gap-1">
          {chips.map((text, index) => (
            // Two filters may read the same.
            <li key={index} title={text} className="max-w-full truncate rounded-[5px] bg-foreground/6 px-1.5 py-px">
              {text}
            </li>
          ))}
        </ul>
      )}
      {!context && mode !== 'none' && <p className="text-muted-foreground">{t('panel.noPageContext')}</p>}
      {report && <ReportChip report={report} onRemove={onRemoveReport} />}
    </div>
  );
}

import { GripVertical, ListFilter, Pencil, Trash2 } from 'lucide-react';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { filterTexts } from '#page/app/context/agent/filterTexts.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ChargeItemUsageGroupChart } from '../charts/ChargeItemUsageGroupChart.tsx';
import { ChartRender } from '../charts/ChartRender.tsx';
import type { PanelRange } from '../data/PanelChartModel.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';
import { isNamedIn } from '../inspector/computeAutoTitle.ts';
import { filtersInForce, isOfMoney } from '../panelDataSource.ts';

interface PanelCardProps extends PanelRange {
  panel: DashboardPanel;
  title: string;
  /** What it shows, where its title names something else or more. */
  subject?: string;
  /** Of the account that it shows. */
  providerType?: string | undefined;
  editing?: boolean;
  onEdit: (panel: DashboardPanel) => void;
  onRemove: (id: number) => void;
}

export const DRAG_HANDLE = 'panel-drag-handle';

export const PanelCard = memo(function PanelCard({
  panel,
  title,
  subject = '',
  providerType,
  editing = false,
  onEdit,
  onRemove,
  ...range
}: PanelCardProps) {
  const { t } = useTranslation('bills');
  const { type, metric } = panel.dataSource;
  const filters = filterTexts(filtersInForce(panel.dataSource));
  const invoiced = isOfMoney(type) && metric === 'invoice' ? t('dashboard.metric.invoice') : '';
  // Where there is no room for all of a title, its end would be the first that isn't seen.
  const name = invoiced && title.endsWith(` · ${invoiced}`) ? title.slice(0, -invoiced.length - 3) : title;
  // Titles seldom tell that it isn't all of an account, or not what was paid.
  const notes = [subject, invoiced, ...filters].filter(note => note && !isNamedIn(name, note)).join(' · ');
  const Chart = type === 'chargeItemUsageGroup' ? ChargeItemUsageGroupChart : ChartRender;
  return (
    <section aria-label={title} className="group/panel flex h-full flex-col rounded-card border border-border bg-card">
      <header className={cn('flex h-9 shrink-0 items-center gap-2 pr-2 pl-3', editing && [DRAG_HANDLE, 'cursor-move'])}>
        {editing && (
          <button
            type="button"
            data-grip={panel.id}
            aria-label={t('dashboard.panel.arrange')}
            title={t('dashboard.panel.arrange')}
            className="-ml-1 shrink-0 cursor-move rounded-[3px] text-muted-foreground/70"
          >
            <GripVertical aria-hidden className="size-3.5" />
          </button>
        )}
        {providerType && <ProviderLogo type={providerType} size="xs" />}
        <h3 title={title} className="min-w-0 truncate font-semibold">
          {name}
        </h3>
        <span
          className={cn(
            // Has the room that the title leaves.
            'flex flex-1 items-center gap-1 text-caption text-muted-foreground',
            notes ? 'min-w-14' : 'min-w-0',
          )}
        >
          {filters.length > 0 && <ListFilter aria-hidden className="size-3.5 shrink-0" />}
          <span title={notes} className="truncate">
            {notes}
          </span>
        </span>
        {editing && (
          <div className="flex w-0 shrink-0 gap-0.5 overflow-hidden group-focus-within/panel:w-auto group-hover/panel:w-auto">
            <IconButton label={t('dashboard.panel.edit')} onClick={() => onEdit(panel)}>
              <Pencil aria-hidden />
            </IconButton>
            <IconButton label={t('dashboard.panel.remove')} onClick={() => onRemove(panel.id)}>
              <Trash2 aria-hidden />
            </IconButton>
          </div>
        )}
      </header>
      <div className="min-h-0 flex-1 px-3 pb-2">
        <Chart panel={panel} providerType={providerType} {...range} />
      </div>
    </section>
  );
});

/*
 * Draws the frame of one dashboard panel: a header with its title, and below it the chart that
 * fits its data source. The period and the other range props pass through to the chart untouched.
 * While editing, the header also becomes the drag handle and offers the buttons that call back to
 * the owner of the panels; the card itself changes nothing.
 */
import { GripVertical, Pencil, Trash2 } from 'lucide-react';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ChargeItemUsageGroupChart } from '../charts/ChargeItemUsageGroupChart.tsx';
import { ChartRender } from '../charts/ChartRender.tsx';
import type { PanelRange } from '../data/PanelChartModel.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';

/**
 * Whatever is added here and not taken out by name in PanelCard ends up in the props of the chart.
 */
interface PanelCardProps extends PanelRange {
  panel: DashboardPanel;
  /** Of the account that it shows. */
  providerType?: string | undefined;
  editing?: boolean;
  onEdit: (panel: DashboardPanel) => void;
  onRemove: (id: number) => void;
}

/**
 * On the header only while editing. Code that looks for the handle should import this name, not
 * repeat it.
 */
export const DRAG_HANDLE = 'panel-drag-handle';

/**
 * memo compares props shallowly: a callback or panel object made anew on each render of the parent
 * draws the card and its chart again.
 */
export const PanelCard = memo(function PanelCard({
  panel,
  providerType,
  editing = false,
  onEdit,
  onRemove,
  ...range
}: PanelCardProps) {
  const { t } = useTranslation('bills');
  // Both take the same props. They are different components, so a change of type from one to the
  // other mounts the chart afresh and loses its local state.
  const Chart = panel.dataSource.type === 'chargeItemUsageGroup' ? ChargeItemUsageGroupChart : ChartRender;
  // The edit buttons are collapsed to no width, not left out, so the keyboard can still reach
  // them, and focus opens them as hovering does.
  return (
    <section
      aria-label={panel.title}
      className="group/panel flex h-full flex-col rounded-card border border-border bg-card"
    >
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
        <h3 title={panel.title} className="min-w-0 flex-1 truncate font-semibold">
          {panel.title}
        </h3>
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
        <Chart panel={panel} {...range} />
      </div>
    </section>
  );
});

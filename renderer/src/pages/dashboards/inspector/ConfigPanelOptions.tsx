/*
 * Offers the chart type and the title of the panel that is being edited. Both write a changed copy
 * of the panel straight back to the dashboard editor, with no draft in between.
 */
import { ChartColumn, ChartLine, ChartPie, LayoutGrid } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Field } from '#page/components/Field.tsx';
import { Input } from '#page/components/Input.tsx';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';

/**
 * The order here is the order of the buttons.
 */
const SELECTABLE_CHART_TYPES = ['line', 'bar', 'pie', 'treemap'] as const;
/**
 * Needs an icon for each selectable type, since the options look theirs up by it.
 */
const CHART_ICONS = { line: ChartLine, bar: ChartColumn, pie: ChartPie, treemap: LayoutGrid };

/** How a panel is drawn, and what it is called. */
export function ConfigPanelOptions() {
  const { t } = useTranslation('bills');
  const { currentPanel, setCurrentPanel } = useDashboardEditor();
  // Stands below the hooks, which React needs to run in the same order at each render.
  if (!currentPanel) return null;
  const labels = {
    line: t('dashboard.chartType.line'),
    bar: t('dashboard.chartType.bar'),
    pie: t('dashboard.chartType.pie'),
    treemap: t('dashboard.chartType.treemap'),
  };
  const options = SELECTABLE_CHART_TYPES.map(value => {
    const Icon = CHART_ICONS[value];
    const label = (
      <span className="inline-flex items-center gap-1.5">
        <Icon aria-hidden className="size-4" />
        {labels[value]}
      </span>
    );
    return { value, label };
  });
  // A panel without a chart type shows "line" as selected, though it isn't stored until picked.
  // Typing a title also sets titleAuto to false, which tells usePanelAutoTitle to leave it alone
  // from then on; clearing the field counts as typing, so the title then stays empty.
  return (
    <section className="flex flex-col gap-4">
      {/* Usage by service has a look of its own. */}
      {currentPanel.dataSource.type !== 'chargeItemUsageGroup' && (
        <Field label={t('dashboard.chartType.chartType')}>
          <SegmentedSwitch
            ariaLabel={t('dashboard.chartType.chartType')}
            value={currentPanel.chartType || 'line'}
            options={options}
            onChange={chartType => setCurrentPanel({ ...currentPanel, chartType })}
          />
        </Field>
      )}
      <Field label={t('dashboard.panel.title')}>
        {id => (
          <Input
            id={id}
            value={currentPanel.title}
            placeholder={t('dashboard.panel.enterTitle')}
            onChange={event => setCurrentPanel({ ...currentPanel, title: event.target.value, titleAuto: false })}
          />
        )}
      </Field>
    </section>
  );
}

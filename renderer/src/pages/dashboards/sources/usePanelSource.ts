import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import type { PanelDataSource } from '../panelDataSource.ts';

/** The data source of the panel in the inspector, and the way to change some of its fields. */
export function usePanelSource() {
  const { currentPanel, setCurrentPanel } = useDashboardEditor();
  if (!currentPanel) throw new Error('Only the inspector of a panel edits a data source');
  return {
    source: currentPanel.dataSource,
    change: (fields: Partial<PanelDataSource>) =>
      setCurrentPanel({ ...currentPanel, dataSource: { ...currentPanel.dataSource, ...fields } }),
  };
}

import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import type { PanelDataSource } from '../panelDataSource.ts';

/** The data source of the panel in the inspector, and the ways to change some of its fields: as chosen, or as that entails. */
export function usePanelSource() {
  const { currentPanel, setCurrentPanel, followCurrentPanel } = useDashboardEditor();
  if (!currentPanel) throw new Error('Only the inspector of a panel edits a data source');
  const changed = (fields: Partial<PanelDataSource>) => ({
    ...currentPanel,
    dataSource: { ...currentPanel.dataSource, ...fields },
  });
  return {
    source: currentPanel.dataSource,
    change: (fields: Partial<PanelDataSource>) => setCurrentPanel(changed(fields)),
    follow: (fields: Partial<PanelDataSource>) => followCurrentPanel(changed(fields)),
  };
}

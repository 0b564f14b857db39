import { editorRange } from '../dashboardPeriod.ts';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';

/** The days for which pickers ask what there is to choose: those of the dashboard. */
export function usePickerRange() {
  const { granularity, from, to } = useDashboardEditor();
  return editorRange(granularity, from, to);
}

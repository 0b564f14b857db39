import { DashboardEditorProvider } from '../editor/DashboardEditor.tsx';
import { DashboardLoader } from './DashboardLoader.tsx';

/** The page of one dashboard. */
export function DashboardLayout() {
  return (
    <DashboardEditorProvider>
      <DashboardLoader />
    </DashboardEditorProvider>
  );
}

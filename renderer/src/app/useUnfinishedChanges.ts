import { useEffect } from 'react';
import { goOnFor, hasUnfinished } from '#page/components/changeInSteps.ts';
import { unsavedDashboards } from '#page/pages/dashboards/editor/unsavedDashboards.ts';
import { useAuth } from './context/AuthContext.tsx';
import { useDataOwner } from './context/useDataOwner.ts';

/** They know how to go on with what was begun in them. */
const loadChanges = () =>
  Promise.all([
    import('#page/pages/vtags/assign/valueChange.ts'),
    import('#page/pages/vtags/assign/modeChange.ts'),
    import('#page/pages/billData/clear/clearAndSkip.ts'),
  ]);

const loadDashboards = () => import('#page/pages/dashboards/page/openDashboards.ts');

/** Goes on with what its user had to leave half-done. */
export function useUnfinishedChanges(): void {
  const { isAuthenticated } = useAuth();
  const owner = useDataOwner();
  const own = isAuthenticated ? owner : '';
  useEffect(() => {
    goOnFor(own);
    if (!own) return;
    if (hasUnfinished(own)) loadChanges().then(() => goOnFor(), console.error);
    const hasEdits = Object.values(unsavedDashboards()).some(edits => edits.owner === own);
    if (hasEdits) loadDashboards().then(({ resumeUnsaved }) => resumeUnsaved(own), console.error);
  }, [own]);
}

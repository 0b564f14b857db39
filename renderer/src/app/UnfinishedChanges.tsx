/*
 * Takes up changes that were cut off for the current owner, and shows a strip for those that ran
 * into a problem. The list comes from useUnfinished, and goOnFor is called for the owner at once
 * and again after the code of the changes has loaded. Unsaved dashboards are resumed apart from
 * that. The button lets go of the changes named.
 */
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { goOnFor, letGo, useUnfinished } from '#page/components/changeInSteps.ts';
import { unsavedDashboards } from '#page/pages/dashboards/editor/unsavedDashboards.ts';
import { useAuth } from './context/AuthContext.tsx';
import { useDataOwner } from './context/useDataOwner.ts';
import { Strip } from './Strip.tsx';

/** They know how to go on with what was begun in them. */
const loadChanges = () =>
  Promise.all([
    import('#page/pages/vtags/assign/valueChange.ts'),
    import('#page/pages/vtags/assign/modeChange.ts'),
    import('#page/pages/reports/editor/moveReport.ts'),
    import('#page/pages/billData/clear/clearAndSkip.ts'),
  ]);

/**
 * Imported only when there are edits to resume, so that other starts don't load this code.
 */
const loadDashboards = () => import('#page/pages/dashboards/page/openDashboards.ts');

/** Goes on with changes that were cut off, and names them until they are finished or taken back. */
export function UnfinishedChanges() {
  const { t } = useTranslation('common');
  const { isAuthenticated } = useAuth();
  const owner = useDataOwner();
  const own = isAuthenticated ? owner : '';
  const unfinished = useUnfinished();
  const isAny = unfinished.length > 0;
  // Runs again whenever the owner changes, as after signing in or out.
  useEffect(() => goOnFor(own), [own]);
  useEffect(() => {
    // The modules are loaded only if something is unfinished. The second call is needed because
    // the first one may have come before they were there. A failed import is only logged.
    if (isAny) loadChanges().then(() => goOnFor(own), console.error);
  }, [isAny, own]);
  useEffect(() => {
    // Edits of another owner don't count, so they stay untouched here.
    const hasEdits = Object.values(unsavedDashboards()).some(edits => edits.owner === own);
    if (own && hasEdits) loadDashboards().then(({ resumeUnsaved }) => resumeUnsaved(own), console.error);
  }, [own]);

  // A change without a problem is not shown. Two stuck changes of the same name are named once,
  // but the button lets go of both, since it goes by id.
  const stuck = unfinished.filter(({ problem }) => problem !== undefined);
  if (stuck.length === 0) return null;
  const names = [...new Set(stuck.map(({ name }) => name))].join(' · ');
  return (
    <Strip className="bg-warning/12 text-warning-ink">
      <span className="truncate" title={[names, ...new Set(stuck.map(({ problem }) => problem))].join('\n')}>
        {t('unfinished.goesOn', { names })}
      </span>
      <button
        type="button"
        className="app-no-drag shrink-0 underline underline-offset-2"
        onClick={() => stuck.forEach(({ id }) => letGo(id))}
      >
        {t('unfinished.leave')}
      </button>
    </Strip>
  );
}

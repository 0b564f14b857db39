/*
 * Shows what is shared with the user, or the panels for sharing to users and teams, with one view
 * mounted at a time. A panel reports an opened recipient through onDetailChange; the page then
 * hides the switch and adds the recipient to the breadcrumb. The switch and the clickable crumbs
 * go through the same open function, which also resets the detail.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type ShellCrumb, useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { IncomingView } from './incoming/IncomingView.tsx';
import { TeamsPanel } from './teams/TeamsPanel.tsx';
import { UsersPanel } from './users/UsersPanel.tsx';

type View = 'in' | 'users' | 'teams';

/** What others share with the user, and with whom the user shares. */
export function SharingPage() {
  const { t } = useTranslation('sharing');
  const { activeWorkspace } = useWorkspace();
  const [view, setView] = useState<View>('in');
  const [detail, setDetail] = useState<{ label: string } | null>(null);
  // A panel that is made anew shows its list.
  const [visit, setVisit] = useState(0);
  const title = t('title');
  const views = [
    { value: 'in', label: t('sharedWithMe') },
    { value: 'users', label: t('tabUsers') },
    { value: 'teams', label: t('tabTeams') },
  ] as const;
  const open = (next: View) => {
    setView(next);
    setDetail(null);
    // The number is the panel's key. With Mei open under users, the crumb calls open('users'): the
    // view stays the same, so without a new key the panel would stay mounted on Mei while the
    // breadcrumb showed the list.
    setVisit(last => last + 1);
  };

  const { label } = views.find(({ value }) => value === view)!;
  const place: ShellCrumb[] = detail && view !== 'in' ? [{ label, onClick: () => open(view) }, detail.label] : [label];
  // Hooks must run on every render, so these stand before the early return for a local workspace.
  useTabMeta({ title, kind: title, fields: [] });
  useShellBreadcrumb([t('nav:sectionData'), { label: title, onClick: () => open('in') }, ...place]);

  // A local workspace has nobody else in it.
  if (!activeWorkspace || activeWorkspace.type === 'local') {
    return <StatePanel title={t('empty.local')} description={t('empty.localHint')} />;
  }
  return (
    <div className="@container flex flex-col gap-3">
      {!detail && (
        <SegmentedSwitch className="self-start" ariaLabel={title} value={view} options={views} onChange={open} />
      )}
      {view === 'in' && <IncomingView />}
      {view === 'users' && <UsersPanel key={visit} onDetailChange={setDetail} />}
      {view === 'teams' && <TeamsPanel key={visit} onDetailChange={setDetail} />}
    </div>
  );
}

/*
 * Lists the workspaces it is given as buttons that pass the chosen id to onSwitch. It leaves none
 * out itself, so the caller has to filter first.
 */
import { ArrowLeftRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { Workspace } from '#bridge/workspace.ts';
import { workspaceDisplayName } from '#page/components/workspaceDisplayName.ts';
import { WorkspaceLogo } from '#page/components/WorkspaceLogo.tsx';

/** The ways from a workspace that can't be worked in to the others. */
export function SwitchList({ workspaces, onSwitch }: { workspaces: Workspace[]; onSwitch: (id: string) => void }) {
  // Has to stay above the early return: React needs the same hooks on each render, and the list
  // may become empty between two.
  const { t } = useTranslation('common');
  // Without entries the heading and the dividing line go too.
  if (workspaces.length === 0) return null;
  return (
    <div className="border-t border-rule px-4 pt-3 pb-2 text-left">
      <h2 className="px-2 pb-1 text-caption text-muted-foreground">{t('auth.switchOther')}</h2>
      <ul>
        {workspaces.map(workspace => (
          <li key={workspace.id}>
            <button
              type="button"
              className="flex h-10 w-full items-center gap-2.5 rounded-control px-2 text-left hover:bg-accent"
              onClick={() => onSwitch(workspace.id)}
            >
              <WorkspaceLogo workspace={workspace} className="size-6" />
              <span className="min-w-0 flex-1 truncate">{workspaceDisplayName(workspace, t)}</span>
              <ArrowLeftRight aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}

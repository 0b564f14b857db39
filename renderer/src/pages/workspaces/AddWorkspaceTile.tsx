import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import { WorkspaceLogo } from '#page/components/WorkspaceLogo.tsx';
import { AddSharedWorkspaceDialog } from './AddSharedWorkspaceDialog.tsx';
import { AddWorkspaceDialog } from './AddWorkspaceDialog.tsx';

/** The last tile of the launcher. */
export function AddWorkspaceTile() {
  const { t } = useTranslation('common');
  const [adding, setAdding] = useState<'remote' | 'shared' | null>(null);
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger asChild>
          <button
            type="button"
            className="flex min-h-52 flex-col items-center justify-center gap-3.5 rounded-card border border-dashed border-border font-medium text-muted-foreground transition-colors duration-150 hover:border-muted-foreground/50 hover:text-foreground data-[state=open]:border-muted-foreground/50"
          >
            <span className="grid size-9 place-items-center rounded-full border border-border">
              <Plus aria-hidden className="size-4" />
            </span>
            {t('workspace.addSectionLabel')}
          </button>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="start">
          <DropdownMenuItem onSelect={() => setAdding('remote')}>
            <WorkspaceLogo workspace={{ type: 'remote' }} className="size-5!" />
            {t('workspace.custom')}
          </DropdownMenuItem>
          <DropdownMenuItem onSelect={() => setAdding('shared')}>
            <WorkspaceLogo workspace={{ type: 'shared' }} className="size-5!" />
            {t('workspace.sharedBadge')}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <AddWorkspaceDialog open={adding === 'remote'} onClose={() => setAdding(null)} />
      <AddSharedWorkspaceDialog open={adding === 'shared'} onClose={() => setAdding(null)} />
    </>
  );
}

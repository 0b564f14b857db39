import { Pencil, Trash2 } from 'lucide-react';
import { createContext, use } from 'react';
import { useTranslation } from 'react-i18next';
import { RowActionsMenu } from '#page/components/RowActionsMenu.tsx';
import type { GrantRow } from './GrantRow.ts';

export interface GrantHandlers {
  onEdit: (row: GrantRow) => void;
  /** Nothing has been asked before. */
  onRevoke: (grantId: string) => void;
}

/** Not a part of the columns: new ones would close an open menu. */
export const GrantHandlersContext = createContext<GrantHandlers | null>(null);

export function GrantActions({ row }: { row: GrantRow }) {
  const { t } = useTranslation('sharing');
  const handlers = use(GrantHandlersContext);
  if (!row.editable || !handlers) return null;
  return (
    <RowActionsMenu
      actions={[
        { label: t('editGrant'), icon: <Pencil aria-hidden />, onSelect: () => handlers.onEdit(row) },
        {
          label: t('share.revoke'),
          icon: <Trash2 aria-hidden />,
          destructive: true,
          onSelect: () => handlers.onRevoke(row.id),
        },
      ]}
    />
  );
}

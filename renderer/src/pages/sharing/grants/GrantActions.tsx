import { createContext, use } from 'react';
import { useTranslation } from 'react-i18next';
import { EditDeleteMenu } from '#page/components/EditDeleteMenu.tsx';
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
    <EditDeleteMenu
      editLabel={t('editGrant')}
      deleteLabel={t('share.revoke')}
      onEdit={() => handlers.onEdit(row)}
      onDelete={() => handlers.onRevoke(row.id)}
    />
  );
}

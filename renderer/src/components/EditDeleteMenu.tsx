import { Pencil, Trash2 } from 'lucide-react';
import { RowActionsMenu } from './RowActionsMenu.tsx';

interface EditDeleteMenuProps {
  editLabel: string;
  deleteLabel: string;
  onEdit: () => void;
  onDelete: () => void;
  disabled?: boolean;
}

/** What can be done with a row that is edited and deleted in dialogs. */
export function EditDeleteMenu({ editLabel, deleteLabel, onEdit, onDelete, disabled = false }: EditDeleteMenuProps) {
  return (
    <RowActionsMenu
      actions={[
        { label: editLabel, icon: <Pencil aria-hidden />, onSelect: onEdit, disabled },
        { label: deleteLabel, icon: <Trash2 aria-hidden />, onSelect: onDelete, disabled, destructive: true },
      ]}
    />
  );
}

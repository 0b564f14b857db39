/*
 * Holds the select-all box and the delete button of the picking mode. It keeps no state: the picks
 * come from the list and go back through onPick. Deleting asks first, and hands over to onRemove
 * after a yes.
 */
import { Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { SessionMeta } from '#bridge/agent.ts';
import { Button } from '#page/components/Button.tsx';
import { TickBox } from '#page/components/pickerParts.tsx';
import { useConfirm } from '#page/components/useConfirm.tsx';

interface SessionSelectionBarProps {
  sessions: readonly SessionMeta[];
  /**
   * Ids of the ticked conversations; an empty list disables the delete button.
   */
  picked: readonly string[];
  onPick: (sessionIds: string[]) => void;
  /** The user is sure. */
  onRemove: () => Promise<void>;
}

/** Picks all conversations at once, and deletes those that are picked. */
export function SessionSelectionBar({ sessions, picked, onPick, onRemove }: SessionSelectionBarProps) {
  const { t } = useTranslation('agent');
  const confirm = useConfirm();
  // `every` is true for an empty list, so the length is checked too. With a and b listed and just
  // a picked this is false, and a click picks both; the next click then clears them.
  const all = sessions.length > 0 && sessions.every(({ id }) => picked.includes(id));
  const askToRemove = async () => {
    // The number is the one at the time of the click. The onRemove called below comes from that
    // same render, so ticks that change while the dialog is open don't alter what was agreed to.
    const sure = await confirm({
      title: t('sidebar.confirmDeleteTitle'),
      description: t('sidebar.confirmDeleteMany', { count: picked.length }),
      confirmLabel: t('sidebar.confirmDelete'),
      danger: true,
    });
    if (sure) await onRemove();
  };
  return (
    <div className="flex flex-wrap items-center gap-x-2 border-b border-border px-4 py-1.5">
      <button
        type="button"
        // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- the box is drawn as in all pickers
        role="checkbox"
        aria-checked={all}
        className="flex h-7 min-w-fit flex-1 items-center gap-2 rounded-control text-left"
        onClick={() => onPick(all ? [] : sessions.map(({ id }) => id))}
      >
        <TickBox ticked={all} />
        <span className="truncate">{`${t('sidebar.selectAll')} (${t('sidebar.selectedCount', { count: picked.length })})`}</span>
      </button>
      <Button
        size="sm"
        variant="ghost"
        className="-ml-2.5 text-destructive hover:text-destructive"
        disabled={!picked.length}
        onClick={() => void askToRemove()}
      >
        <Trash2 aria-hidden />
        {t('sidebar.deleteSelected')}
      </Button>
    </div>
  );
}

/*
 * Offers rename, move and delete for one conversation, in one menu with two views. The move entry
 * switches to the second view, which lists the groups and closes after a choice. Each choice goes
 * to a callback of the parent; the menu itself writes nothing. Entries that open a text field set
 * a mark, and the closing menu reads it to decide who gets the focus.
 */
import { Ellipsis, FolderInput, FolderMinus, Pencil, Trash2 } from 'lucide-react';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { GroupMeta, SessionMeta } from '#bridge/agent.ts';
import { cn } from '#page/components/classNames.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';

/**
 * SessionRow extends these with its own props and hands them on as one object, so a prop added
 * here must also be given to the row.
 */
export interface SessionMenuProps {
  session: SessionMeta;
  groups: readonly GroupMeta[];
  onRename: () => void;
  onRemove: () => void;
  /** Null takes it out of its group. */
  onMove: (groupId: string | null) => void;
  /** A group that is yet to be made. */
  onMoveToNew: () => void;
}

/** What can be done with one conversation. */
export function SessionMenu({ session, groups, onRename, onRemove, onMove, onMoveToNew }: SessionMenuProps) {
  const { t } = useTranslation(['agent', 'common']);
  // Which set of entries is shown; the menu stays open while it changes.
  const [view, setView] = useState<'main' | 'move'>('main');
  const label = t('common:action.more');
  // Whether the chosen entry has opened a text field, which then keeps the focus when the menu closes.
  const asks = useRef(false);
  // Wraps a callback so that the mark is set before the field opens. A ref will do, as the mark is
  // read in a close handler and shows nowhere. Rename and the new group use it; moving and
  // deleting don't, so after those the focus goes its usual way.
  const askFor = (ask: () => void) => () => {
    asks.current = true;
    ask();
  };
  return (
    <DropdownMenu
      onOpenChange={open => {
        // Both values are reset on opening and not on closing. The mark must still stand when
        // onCloseAutoFocus reads it, and the move view would otherwise jump back to the first one
        // while the menu closes.
        if (!open) return;
        asks.current = false;
        setView('main');
      }}
    >
      <DropdownMenuTrigger
        aria-label={label}
        title={label}
        className={cn(
          'absolute inset-y-0 right-1 my-auto grid size-6 place-items-center rounded-[4px] text-muted-on-shell opacity-0',
          'group-hover/session:opacity-100 hover:bg-foreground/8 hover:text-foreground group-has-focus-visible/session:opacity-100 data-[state=open]:opacity-100',
        )}
      >
        <Ellipsis aria-hidden className="size-4" />
      </DropdownMenuTrigger>
      <DropdownMenuContent
        align="end"
        className="max-w-64"
        onCloseAutoFocus={event => asks.current && event.preventDefault()}
      >
        {view === 'main' ? (
          <>
            <DropdownMenuItem onSelect={askFor(onRename)}>
              <Pencil aria-hidden />
              {t('sidebar.rename')}
            </DropdownMenuItem>
            <DropdownMenuItem
              onSelect={event => {
                // Choosing an entry closes the menu unless its event is prevented. Without this
                // the second view would be set in a menu that is already going.
                event.preventDefault();
                setView('move');
              }}
            >
              <FolderInput aria-hidden />
              {t('sidebar.moveTo')}
            </DropdownMenuItem>
            <DropdownMenuItem className="text-destructive data-highlighted:bg-destructive/10" onSelect={onRemove}>
              <Trash2 aria-hidden />
              {t('sidebar.delete')}
            </DropdownMenuItem>
          </>
        ) : (
          <>
            {session.groupId && (
              <DropdownMenuItem onSelect={() => onMove(null)}>
                <FolderMinus aria-hidden />
                {t('sidebar.moveOut')}
              </DropdownMenuItem>
            )}
            {groups.map(({ id, name }) => (
              <DropdownMenuItem key={id} title={name} onSelect={() => onMove(id)}>
                <FolderInput aria-hidden />
                <span className="truncate">{name}</span>
              </DropdownMenuItem>
            ))}
            {(session.groupId || groups.length > 0) && <DropdownMenuSeparator />}
            <DropdownMenuItem onSelect={askFor(onMoveToNew)}>{t('sidebar.createGroup')}</DropdownMenuItem>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

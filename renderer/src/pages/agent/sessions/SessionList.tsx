/*
 * Sorts conversations into their groups, puts the rest below them, and holds the view state that
 * the rows share: the row being renamed, the folded groups, the open dialog and the ticked ids.
 * Rows, groups, dialog and selection bar call back to here, and the callbacks pass writes on to
 * useSessionActions. After a write its refresh has the lists read again, so changes come back as
 * new props. A drop ends in the same move as a choice in a row's menu. Picking is a mode that
 * swaps the header buttons and shows the selection bar.
 */
import { FolderPlus, ListChecks, Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EngineInfo, GroupMeta, SessionMeta } from '#bridge/agent.ts';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { toggled } from '#page/components/toggled.ts';
import { useChosen } from '#page/components/useChosen.ts';
import { GroupNameDialog } from './GroupNameDialog.tsx';
import { SessionSelectionBar } from './SessionSelectionBar.tsx';
import { SessionGroup } from './SessionGroup.tsx';
import { SessionRow } from './SessionRow.tsx';
import { useSessionActions } from './useSessionActions.ts';
import { useSessionDrag } from './useSessionDrag.ts';

interface SessionListProps {
  /** In the host's order. */
  sessions: AsyncData<SessionMeta[]>;
  groups: AsyncData<GroupMeta[]>;
  activeId: string | null;
  runningIds: readonly string[];
  engines: readonly EngineInfo[];
  onOpen: (sessionId: string) => void;
  onNewChat: () => void;
  refresh: () => void;
  className?: string;
}

/**
 * What the name dialog is for: an empty object makes a group, groupId with name renames one, and
 * sessionId alone makes a group and then moves that conversation into it.
 */
type GroupDialog = { groupId?: string; name?: string; sessionId?: string };

/**
 * Five placeholder rows while conversations load; the numbers serve as React keys.
 */
const GREY_ROWS = [1, 2, 3, 4, 5];

/** The user's conversations, in the groups that they made. */
export function SessionList({
  sessions,
  groups,
  activeId,
  runningIds,
  engines,
  onOpen,
  onNewChat,
  refresh,
  className,
}: SessionListProps) {
  const { t } = useTranslation('agent');
  // The id of the one row that shows a text field. Starting on another row replaces it, so two are
  // not renamed at once.
  const [renaming, setRenaming] = useState<string>();
  // Ids of closed groups. A group that isn't named here is open, so a new one starts open.
  const [folded, setFolded] = useState<readonly string[]>([]);
  // Undefined means closed. An empty object is an open dialog, so test against undefined and not
  // for content.
  const [dialog, setDialog] = useState<GroupDialog>();
  const [isPicking, setPicking] = useState(false);
  const actions = useSessionActions({ activeId, onNewChat, refresh });
  // A drop on a group gives its id, a drop on the ungrouped part gives null, and both end in the
  // same move.
  const drag = useSessionDrag((sessionId, groupId) => void actions.move(sessionId, groupId));

  const listed = sessions.data ?? [];
  // The hook gets the ids that are listed now, so a conversation deleted elsewhere also drops out
  // of the picks and can't be sent for deletion.
  const [picked, pick] = useChosen(listed.map(({ id }) => id));
  // Clears the ticks both on entering and on leaving the mode, so no earlier choice is waiting
  // when the user picks again.
  const pickAnew = (on: boolean) => {
    pick([]);
    setPicking(on);
  };
  // Empty until the groups are read. Conversations that have a group are then shown as ungrouped
  // and don't vanish.
  const allGroups = groups.data ?? [];
  // The group of a conversation may have come after the list of groups was read.
  const ungrouped = listed.filter(({ groupId }) => !allGroups.some(({ id }) => id === groupId));
  // Both lists must have been read: a missing one gives undefined, which isn't 0, so the text for
  // an empty list doesn't show during loading or after a failed read. A group without
  // conversations also counts as something to show.
  const isEmpty = sessions.data?.length === 0 && groups.data?.length === 0;
  // An error counts just where there is no data at all. If a later read fails while older data is
  // still there, that data stays on show without an error. With two failures the one of the
  // conversations is shown.
  const failed = [sessions, groups].find(({ data, error }) => !data && error);

  // Builds the same row for a group and for the ungrouped part. While picking, `picked` is true or
  // false; otherwise it is undefined, and that is how the row knows its mode.
  const row = (session: SessionMeta) => {
    const { id } = session;
    return (
      <SessionRow
        key={id}
        session={session}
        groups={allGroups}
        logo={engines.find(engine => engine.id === session.engine)?.logo}
        active={id === activeId}
        running={runningIds.includes(id)}
        picked={isPicking ? picked.includes(id) : undefined}
        renaming={renaming === id}
        dragged={drag.dragged === id}
        onOpen={() => onOpen(id)}
        onPick={() => pick(toggled(picked, id))}
        onRename={() => setRenaming(id)}
        onRenamed={title => {
          // The field closes before the write has ended. Without a title, as after Escape, the old
          // one is kept and nothing is written.
          setRenaming(undefined);
          if (title) void actions.rename(id, title);
        }}
        onRemove={() => void actions.remove(id)}
        onMove={groupId => void actions.move(id, groupId)}
        onMoveToNew={() => setDialog({ sessionId: id })}
        drag={{ onDragStart: event => drag.start(event, id), onDragEnd: drag.end }}
      />
    );
  };
  // The ungrouped part is the drop place for null. `over` is taken out because it only drives the
  // highlight; what is left are event handlers that can be spread on the list element.
  const { over, ...outside } = drag.place(null);
  return (
    <nav
      aria-label={t('sidebar.title')}
      className={cn('flex w-64 shrink-0 flex-col border-r border-border bg-background', className)}
    >
      <header className="flex h-[46px] shrink-0 items-center border-b border-border pr-2 pl-4">
        <h2 className="min-w-0 flex-1 truncate font-semibold">{t('sidebar.title')}</h2>
        {isPicking ? (
          <Button size="sm" variant="ghost" onClick={() => pickAnew(false)}>
            {t('sidebar.clearSelection')}
          </Button>
        ) : (
          <>
            <IconButton label={t('sidebar.batchDelete')} disabled={!listed.length} onClick={() => pickAnew(true)}>
              <ListChecks aria-hidden />
            </IconButton>
            <IconButton label={t('sidebar.newGroup')} onClick={() => setDialog({})}>
              <FolderPlus aria-hidden />
            </IconButton>
            <Button size="sm" variant="ghost" className="px-1.5" onClick={onNewChat}>
              <Plus aria-hidden />
              {t('sidebar.newChat')}
            </Button>
          </>
        )}
      </header>
      {isPicking && (
        <SessionSelectionBar
          sessions={listed}
          picked={picked}
          onPick={pick}
          onRemove={async () => {
            // The mode ends once the conversations are gone. After a failure the ticks stay, so
            // the user can try again without picking anew.
            if (await actions.removeMany(picked)) pickAnew(false);
          }}
        />
      )}
      <div className="min-h-0 flex-1 overflow-y-auto px-2 py-2">
        {sessions.loading && GREY_ROWS.map(each => <Skeleton key={each} className="mx-2 my-4" />)}
        {failed && <QueryErrorState error={failed.cause} onRetry={refresh} className="mb-2 min-h-0" />}
        {isEmpty && <p className="px-2 py-1.5 text-muted-foreground">{t('sidebar.empty')}</p>}
        {allGroups.map(group => {
          const { id, name } = group;
          // Filtering keeps the host's order within each group.
          const members = listed.filter(({ groupId }) => groupId === id);
          return (
            <SessionGroup
              key={id}
              group={group}
              count={members.length}
              folded={folded.includes(id)}
              onFold={() => setFolded(now => toggled(now, id))}
              onRename={() => setDialog({ groupId: id, name })}
              onRemove={() => void actions.removeGroup(id)}
              place={drag.place(id)}
            >
              <ul>{members.map(row)}</ul>
            </SessionGroup>
          );
        })}
        {allGroups.length > 0 && ungrouped.length > 0 && (
          <h3 className="flex h-7 items-center px-2 text-muted-on-shell">{t('sidebar.ungrouped')}</h3>
        )}
        <ul className={cn('min-h-8 rounded-control', over && 'bg-brand/10 ring-1 ring-brand')} {...outside}>
          {ungrouped.map(row)}
          {drag.dragged && !ungrouped.length && (
            <li className="rounded-control border border-dashed border-border px-2 py-1.5 text-muted-foreground">
              {t('sidebar.dropToUngroup')}
            </li>
          )}
        </ul>
      </div>
      <GroupNameDialog
        open={dialog !== undefined}
        title={dialog?.groupId ? t('sidebar.renameGroup') : t('sidebar.newGroup')}
        confirmLabel={dialog?.groupId ? t('sidebar.save') : t('sidebar.create')}
        initialName={dialog?.name ?? ''}
        onOpenChange={open => !open && setDialog(undefined)}
        onSubmit={name =>
          void (dialog?.groupId
            ? actions.renameGroup(dialog.groupId, name)
            : actions.createGroup(name, dialog?.sessionId))
        }
      />
    </nav>
  );
}

/*
 * Lists the stored conversations and lets the user open, rename or delete them, or begin a new
 * one. The sessions and the open id belong to the owner: after a successful change the list is
 * refreshed rather than edited in place, and `onOpen` tells what to show. `renaming` holds the id
 * of the row that shows a `TitleField` instead of its button and menu, so one title at most is
 * edited at a time.
 */
import { MessageSquarePlus } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SessionMeta } from '#bridge/agent.ts';
import { timeAgo } from '#common/time.ts';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { Input } from '#page/components/Input.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RowActionsMenu } from '#page/components/RowActionsMenu.tsx';
import { useConfirm } from '#page/components/useConfirm.tsx';
import { useSave } from '#page/components/useSave.ts';

interface SessionListProps {
  sessions: AsyncData<SessionMeta[]>;
  activeId: string | null;
  /** With null a new conversation. */
  onOpen: (sessionId: string | null) => void;
}

/**
 * The input keeps its own text, which is read when it loses the focus. Enter and Escape only blur
 * it, so they and a click elsewhere share one way out through `onDone`.
 */
function TitleField({ title, onDone }: { title: string; onDone: (title: string) => void }) {
  const { t } = useTranslation('agent');
  const field = useRef<HTMLInputElement>(null);
  // Selects the old title once after mounting, so that typing replaces it.
  useEffect(() => field.current?.select(), []);
  return (
    <Input
      ref={field}
      aria-label={t('sidebar.rename')}
      defaultValue={title}
      onBlur={event => onDone(event.target.value)}
      onKeyDown={event => {
        // While an input method composes a word, Enter and Escape belong to it and must not end
        // the renaming.
        if (event.nativeEvent.isComposing) return;
        // Has to come before the blur below, which hands the field's value on: this way `onDone`
        // gets the old title back.
        if (event.key === 'Escape') event.currentTarget.value = title;
        if (event.key === 'Enter' || event.key === 'Escape') event.currentTarget.blur();
      }}
    />
  );
}

export function SessionList({ sessions, activeId, onOpen }: SessionListProps) {
  const { t, i18n } = useTranslation('agent');
  const confirm = useConfirm();
  const [renaming, setRenaming] = useState<string | null>(null);
  const failed = t('common:state.error');
  const { save: rename } = useSave(window.qan.agent.sessions.rename, { failed });
  const { save: remove } = useSave(window.qan.agent.sessions.remove, { failed });

  // The field closes before the save, so the old title shows until the refresh. Empty and
  // unchanged texts are not saved: " Costs " entered for "Costs" is trimmed to the same title. If
  // the save does not succeed, the refresh is skipped.
  const finishRename = async ({ id, title }: SessionMeta, entered: string) => {
    setRenaming(null);
    const next = entered.trim();
    if (next && next !== title && (await rename(id, next))) await sessions.refresh();
  };
  const askToRemove = async ({ id, title }: SessionMeta) => {
    const sure = await confirm({
      title: t('sidebar.confirmDeleteTitle'),
      description: title,
      confirmLabel: t('sidebar.confirmDelete'),
      danger: true,
    });
    // The removal starts only after a yes, and without its success the open conversation and the
    // list stay as they are.
    if (!sure || !(await remove(id))) return;
    // Leaves the deleted conversation before waiting for the list, so the owner does not keep
    // pointing at an id that is gone.
    if (id === activeId) onOpen(null);
    await sessions.refresh();
  };

  return (
    <nav aria-label={t('sidebar.title')} className="flex w-60 shrink-0 flex-col border-r border-border">
      <header className="flex items-center justify-between py-2 pr-2 pl-4 font-semibold">
        {t('sidebar.title')}
        <Button size="sm" variant="ghost" onClick={() => onOpen(null)}>
          <MessageSquarePlus aria-hidden />
          {t('sidebar.newChat')}
        </Button>
      </header>
      {sessions.loading && <LoadingState />}
      {sessions.error && !sessions.data && <QueryErrorState error={sessions.cause} onRetry={sessions.refresh} />}
      {sessions.data?.length === 0 && <p className="px-4 py-2 text-muted-foreground">{t('sidebar.empty')}</p>}
      <ul className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">
        {sessions.data?.map(session => (
          <li
            key={session.id}
            className={cn(
              'flex items-center rounded-control hover:bg-accent',
              session.id === activeId && 'bg-secondary',
            )}
          >
            {renaming === session.id ? (
              <TitleField title={session.title} onDone={title => void finishRename(session, title)} />
            ) : (
              <>
                <button
                  type="button"
                  aria-current={session.id === activeId || undefined}
                  title={session.title}
                  className="min-w-0 flex-1 px-2 py-1.5 text-left"
                  onClick={() => onOpen(session.id)}
                >
                  <span className="block truncate">{session.title}</span>
                  <span className="block text-xs text-muted-foreground">
                    {timeAgo(session.updatedAt, i18n.language)}
                  </span>
                </button>
                <RowActionsMenu
                  actions={[
                    { label: t('sidebar.rename'), onSelect: () => setRenaming(session.id) },
                    { label: t('sidebar.delete'), onSelect: () => void askToRemove(session), destructive: true },
                  ]}
                />
              </>
            )}
          </li>
        ))}
      </ul>
    </nav>
  );
}

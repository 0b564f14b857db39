/*
 * Draws one conversation in one of three states: a button that opens it, a checkbox while
 * conversations are being picked, or a text field while it is renamed. The state comes wholly from
 * the props, so the list decides and the row reports back through callbacks. Dragging and the menu
 * are there in the first state alone, where they can't get in the way of ticking or typing.
 */
import type { DragEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { TickBox } from '#page/components/pickerParts.tsx';
import { useTimeAgo } from '#page/components/useTimeAgo.ts';
import { AiProviderLogo } from '../engines/AiProviderLogo.tsx';
import { SessionMenu, type SessionMenuProps } from './SessionMenu.tsx';
import { shownTitle } from './shownTitle.ts';
import { TitleField } from './TitleField.tsx';

/**
 * The inherited props are the menu's; the row itself uses just the session among them.
 */
interface SessionRowProps extends SessionMenuProps {
  /** Of its engine's mark. */
  logo: string | undefined;
  active: boolean;
  running: boolean;
  onOpen: () => void;
  /** Ticked or not while conversations are being picked, else undefined. */
  picked: boolean | undefined;
  onPick: () => void;
  renaming: boolean;
  /**
   * Called without a title when the old one is to stay.
   */
  onRenamed: (title?: string) => void;
  dragged: boolean;
  /**
   * Handlers for the whole row. They are attached in every state, but `draggable` turns off while
   * picking or renaming, so selecting text in the field doesn't start a drag.
   */
  drag: { onDragStart: (event: DragEvent) => void; onDragEnd: () => void };
}

export function SessionRow({
  logo,
  active,
  running,
  onOpen,
  picked,
  onPick,
  renaming,
  onRenamed,
  dragged,
  drag,
  ...menu
}: SessionRowProps) {
  const { t } = useTranslation('agent');
  // Compare with undefined and not for truth: false is an unticked row in picking mode, and would
  // otherwise open the conversation on a click.
  const picking = picked !== undefined;
  // The session stays inside `menu`, which is passed on to SessionMenu as a whole.
  const { session } = menu;
  const ago = useTimeAgo(session.updatedAt);
  // The shown title can come out empty, and then the label for a new chat stands in. The text
  // field starts from this same text, so the user edits what was on show and not the stored form.
  const title = shownTitle(session.title) || t('sidebar.newChat');
  return (
    <li
      draggable={!picking && !renaming}
      className={cn(
        'group/session relative flex h-8 items-center rounded-control hover:bg-accent',
        (picking ? picked : active) && 'bg-selected hover:bg-selected',
        !picking && active && 'before:absolute before:inset-y-1 before:-left-2 before:w-0.5 before:bg-brand',
        dragged && 'opacity-40',
      )}
      {...drag}
    >
      {renaming ? (
        <div className="flex min-w-0 flex-1 items-center gap-2 px-2">
          <AiProviderLogo logo={logo} className="size-[18px]" />
          <TitleField title={title} onDone={onRenamed} />
        </div>
      ) : (
        <button
          type="button"
          title={title}
          {...(picking ? { role: 'checkbox', 'aria-checked': picked } : { 'aria-current': active || undefined })}
          className="flex h-full min-w-0 flex-1 items-center gap-2 rounded-control px-2 text-left"
          onClick={picking ? onPick : onOpen}
        >
          {picking ? (
            <TickBox ticked={picked} />
          ) : (
            <span className="relative flex">
              <AiProviderLogo logo={logo} className="size-[18px]" />
              {running && (
                <span
                  data-slot="session-running"
                  className="absolute -right-0.5 -bottom-0.5 size-2 rounded-full bg-success ring-2 ring-background motion-safe:animate-pulse"
                />
              )}
            </span>
          )}
          <span className="min-w-0 flex-1 truncate">{title}</span>
          {!picking && (
            <span className="shrink-0 text-[11px] text-muted-foreground group-has-focus-visible/session:invisible group-hover/session:invisible group-has-data-[state=open]/session:invisible">
              {ago}
            </span>
          )}
        </button>
      )}
      {!picking && !renaming && <SessionMenu {...menu} />}
    </li>
  );
}

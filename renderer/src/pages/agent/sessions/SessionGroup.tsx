/*
 * Draws one foldable group of conversations with its heading, its count and the buttons to rename
 * or delete it. It keeps no state: folding, dragging and the actions all go to callbacks, and the
 * parent passes the result back as props. The drop handlers sit on the whole section, so a folded
 * group takes a conversation too.
 */
import { ChevronDown, ChevronRight, Pencil, Trash2 } from 'lucide-react';
import type { DragEvent, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { GroupMeta } from '#bridge/agent.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';

/** How a place takes a conversation that is dropped on it. */
export interface DropPlace {
  /**
   * Highlights the section while something is held over it.
   */
  over: boolean;
  /**
   * The browser allows a drop only where this event's default is prevented, which is up to the
   * handler.
   */
  onDragOver: (event: DragEvent) => void;
  /**
   * Bubbles, so it also fires when the pointer passes between elements inside the section.
   */
  onDragLeave: (event: DragEvent) => void;
  onDrop: (event: DragEvent) => void;
}

interface SessionGroupProps {
  group: GroupMeta;
  /**
   * Given separately, as it stays visible while the conversations are folded away.
   */
  count: number;
  folded: boolean;
  onFold: () => void;
  onRename: () => void;
  onRemove: () => void;
  place: DropPlace;
  /** Its conversations. */
  children: ReactNode;
}

/**
 * Everything in `place` except `over` is spread onto the section, so a new field there would reach
 * the DOM element as well.
 */
export function SessionGroup({
  group: { name },
  count,
  folded,
  onFold,
  onRename,
  onRemove,
  place: { over, ...drop },
  children,
}: SessionGroupProps) {
  const { t } = useTranslation('agent');
  const Chevron = folded ? ChevronRight : ChevronDown;
  return (
    <section
      aria-label={name}
      className={cn('mb-3 rounded-control', over && 'bg-brand/10 ring-1 ring-brand')}
      {...drop}
    >
      <div className="group/heading relative flex h-7 items-center rounded-control text-muted-on-shell hover:text-foreground">
        <button
          type="button"
          aria-expanded={!folded}
          title={name}
          className="flex h-full min-w-0 flex-1 items-center gap-1.5 rounded-control px-2 text-left"
          onClick={onFold}
        >
          <Chevron aria-hidden className="size-3.5 shrink-0" />
          <span className="min-w-0 flex-1 truncate">{name}</span>
          <span className="tnum text-[11px] group-has-focus-visible/heading:invisible group-hover/heading:invisible">
            {count}
          </span>
        </button>
        <div className="absolute right-1 flex opacity-0 group-hover/heading:opacity-100 group-has-focus-visible/heading:opacity-100">
          <IconButton className="size-6" label={t('sidebar.renameGroup')} onClick={onRename}>
            <Pencil aria-hidden className="size-3.5!" />
          </IconButton>
          <IconButton className="size-6" label={t('sidebar.deleteGroup')} onClick={onRemove}>
            <Trash2 aria-hidden className="size-3.5!" />
          </IconButton>
        </div>
      </div>
      {!folded && children}
    </section>
  );
}

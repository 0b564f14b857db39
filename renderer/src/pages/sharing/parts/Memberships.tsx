/*
 * Shows a labelled, wrapping row of memberships, each with its mark, its name and a button to
 * remove it, followed by whatever control the caller gives for adding another. It changes nothing
 * itself: removal is reported by id, and the caller passes an updated list.
 */
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '#page/components/IconButton.tsx';

interface MembershipsProps {
  label: string;
  /**
   * The ids serve as React keys and must be unique within the list.
   */
  list: readonly { id: string; name: string; mark: ReactNode }[];
  /**
   * Put before the member's name to label its button, so that each remove button is told apart by
   * more than its icon.
   */
  removeLabel: string;
  onRemove: (id: string) => void;
  /** Something is being changed. */
  busy: boolean;
  /** The way to one more. */
  children: ReactNode;
}

/** The teams of a person, or the people of a team. */
export function Memberships({ label, list, removeLabel, onRemove, busy, children }: MembershipsProps) {
  // `busy` disables all remove buttons at once, not just the one pressed. The control in
  // `children` is not touched by it, so the caller has to disable that itself.
  return (
    <div className="flex min-w-0 items-start gap-3">
      <span className="text-caption leading-6 text-muted-foreground">{label}</span>
      <div className="flex min-w-0 flex-wrap items-center gap-2">
        {list.map(({ id, name, mark }) => (
          <span
            key={id}
            className="flex h-6 max-w-56 min-w-0 items-center gap-1.5 rounded-control bg-secondary pl-1.5 text-caption font-medium"
          >
            {mark}
            <span className="truncate" title={name}>
              {name}
            </span>
            <IconButton
              label={`${removeLabel} ${name}`}
              className="size-6 [&_svg]:size-3.5"
              disabled={busy}
              onClick={() => onRemove(id)}
            >
              <X aria-hidden />
            </IconButton>
          </span>
        ))}
        {children}
      </div>
    </div>
  );
}

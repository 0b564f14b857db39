import type { LucideIcon } from 'lucide-react';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';

/** What can be done with a row of the tree. It shows under the pointer, and for the keyboard. */
export function RowActions({ actions }: { actions: { label: string; Icon: LucideIcon; onClick: () => void }[] }) {
  return (
    <span
      className={cn(
        'flex w-0 shrink-0 overflow-hidden group-hover/row:w-auto group-hover/row:pr-1',
        'has-focus-visible:w-auto has-focus-visible:pr-1',
      )}
    >
      {actions.map(({ label, Icon, onClick }) => (
        <IconButton key={label} label={label} className="size-6 [&_svg]:size-3.5" onClick={onClick}>
          <Icon aria-hidden />
        </IconButton>
      ))}
    </span>
  );
}

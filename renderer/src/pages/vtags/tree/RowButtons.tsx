import type { LucideIcon } from 'lucide-react';
import { IconButton } from '#page/components/IconButton.tsx';

/** Where the user is shows at the edge of the tree, level with the row. */
export const ACTIVE_EDGE = 'before:absolute before:inset-y-1 before:w-0.5 before:rounded-full before:bg-brand';

interface RowButtonsProps {
  /** Tells the buttons of one row from those of the others. */
  name: string;
  actions: readonly { label: string; Icon: LucideIcon; run: () => unknown }[];
}

/** Shown while the pointer is over their row, or one of them has the focus. */
export function RowButtons({ name, actions }: RowButtonsProps) {
  return (
    <span className="flex w-0 shrink-0 overflow-hidden group-focus-within:w-auto group-hover:w-auto">
      {actions.map(({ label, Icon, run }) => (
        <IconButton
          key={label}
          label={`${label} ${name}`}
          className="size-6 [&_svg]:size-3.5"
          onClick={() => void run()}
        >
          <Icon aria-hidden />
        </IconButton>
      ))}
    </span>
  );
}

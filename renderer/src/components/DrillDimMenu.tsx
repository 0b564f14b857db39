import { ChevronDown, Tag } from 'lucide-react';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from './DropdownMenu.tsx';

interface DrillDimMenuProps {
  triggerLabel: string;
  dimOptions: readonly { id: string; label: string }[];
  /** Tag keys. */
  labelKeys: readonly string[];
  /** Gets a dimension's id, or "label:" and a tag key. */
  onPickDim: (id: string) => void;
}

/** Chooses what a column of a drill tells apart. */
export function DrillDimMenu({ triggerLabel, dimOptions, labelKeys, onPickDim }: DrillDimMenuProps) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger className="inline-flex h-6 max-w-full min-w-0 items-center gap-1.5 rounded-[5px] bg-secondary px-2 text-caption font-medium transition-colors duration-150 hover:bg-accent data-[state=open]:bg-accent">
        <span className="truncate">{triggerLabel}</span>
        <ChevronDown aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="max-h-80 max-w-80">
        {dimOptions.map(({ id, label }) => (
          <DropdownMenuItem key={id} onSelect={() => onPickDim(id)}>
            <span className="truncate">{label}</span>
          </DropdownMenuItem>
        ))}
        {dimOptions.length > 0 && labelKeys.length > 0 && <DropdownMenuSeparator />}
        {labelKeys.map(key => (
          <DropdownMenuItem key={key} onSelect={() => onPickDim(`label:${key}`)}>
            <Tag aria-hidden className="text-muted-foreground" />
            <span className="truncate">{key}</span>
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

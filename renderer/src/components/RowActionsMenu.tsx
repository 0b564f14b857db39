/*
 * Offers what can be done with a table row and keeps its clicks from counting as clicks on the
 * row. Hidden actions are dropped first; what remains decides between nothing, a direct button and
 * a menu.
 */
import { Ellipsis } from 'lucide-react';
import type { ReactNode, SyntheticEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from './Button.tsx';
import { cn } from './classNames.ts';
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './DropdownMenu.tsx';

export interface RowAction {
  label: ReactNode;
  icon?: ReactNode;
  onSelect: () => void;
  destructive?: boolean;
  hidden?: boolean;
  disabled?: boolean;
}

/**
 * React events bubble along the component tree, even out of a portal. So both the menu's trigger
 * and its content need this, or choosing an item could also open the row.
 */
const keepFromRow = (event: SyntheticEvent) => event.stopPropagation();

/** The actions of a table row: one button for a single action with an icon, else a menu. */
export function RowActionsMenu({ actions, label }: { actions: readonly RowAction[]; label?: string }) {
  const { t } = useTranslation('common');
  const menuLabel = label ?? t('action.more');
  // Disabled actions stay in the count: one enabled and one disabled action still make a menu, and
  // a lone disabled one with an icon makes a disabled button.
  const shown = actions.filter(action => !action.hidden);
  const [only] = shown;
  if (!only) return null;

  // A lone action without an icon goes into the menu, where its label can be read.
  if (shown.length === 1 && only.icon) {
    // `aria-label` and `title` take plain text, so a label made of elements is replaced by the
    // menu's name.
    const name = typeof only.label === 'string' ? only.label : menuLabel;
    return (
      // A press on the disabled button lands on this element: it doesn't count as a click on the row.
      <span data-no-row-click="">
        <Button
          variant="ghost"
          size="icon"
          aria-label={name}
          title={name}
          disabled={only.disabled}
          className={cn('size-8', only.destructive && 'hover:text-destructive')}
          onClick={event => {
            // Stopped before the action runs, so that the row stays closed even if `onSelect`
            // throws.
            event.stopPropagation();
            only.onSelect();
          }}
        >
          {only.icon}
        </Button>
      </span>
    );
  }

  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button
          variant="ghost"
          size="icon"
          aria-label={menuLabel}
          title={menuLabel}
          className="size-8"
          onClick={keepFromRow}
        >
          <Ellipsis aria-hidden />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" onClick={keepFromRow}>
        {shown.map((action, index) => (
          <DropdownMenuItem
            key={index}
            disabled={action.disabled}
            onSelect={action.onSelect}
            className={cn(action.destructive && 'text-destructive data-highlighted:bg-destructive/10')}
          >
            {action.icon}
            {action.label}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

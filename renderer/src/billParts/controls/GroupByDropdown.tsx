/*
 * Renders a controlled menu for choosing a grouping. The caller passes the closed menu's text, the
 * direct entries and optional submenus; nothing about the choice is kept here, so the text and the
 * active marks change only when new props arrive. Entries at both levels are drawn by the same
 * component and report their id through onSelect.
 */
import { Check, ChevronDown } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';

export interface GroupByItem {
  /**
   * Goes back to the caller as it is, and also serves as the React key, so it must be unique
   * within its list.
   */
  id: string;
  label: string;
  /**
   * Sets the check mark and aria-current; on an entry inside a submenu it also puts a check on
   * that submenu's trigger.
   */
  active: boolean;
}

interface GroupByDropdownProps {
  /** The text on the closed menu. */
  value: string;
  items: readonly GroupByItem[];
  /**
   * The label doubles as the React key, so two submenus can't share one.
   */
  subs?: readonly { label: string; items: readonly GroupByItem[] }[];
  onSelect: (id: string) => void;
  className?: string;
}

/** Chooses what a view groups by; long lists, such as tag keys, have menus of their own. */
export function GroupByDropdown({ value, items, subs = [], onSelect, className }: GroupByDropdownProps) {
  const { t } = useTranslation('bills');
  // A submenu without items is left out, so with subs of 3 and 0 items one trigger shows. The
  // separator needs both a filled submenu and a direct item.
  const filled = subs.filter(sub => sub.items.length > 0);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button
          variant="outline"
          aria-label={t('filters.groupLabel')}
          title={value}
          className={cn('max-w-60 min-w-28 justify-between px-3 sm:min-w-32', className)}
        >
          <span className="truncate">{value}</span>
          <ChevronDown aria-hidden className="text-muted-on-shell" />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="min-w-[180px]">
        {items.map(item => (
          <Entry key={item.id} item={item} onSelect={onSelect} />
        ))}
        {filled.length > 0 && items.length > 0 && <DropdownMenuSeparator />}
        {filled.map(sub => (
          <DropdownMenuSub key={sub.label}>
            <DropdownMenuSubTrigger>
              <span className="flex-1">{sub.label}</span>
              {sub.items.some(({ active }) => active) && <Check aria-hidden className="text-brand" />}
            </DropdownMenuSubTrigger>
            <DropdownMenuSubContent className="max-h-[min(60vh,420px)] max-w-80">
              {sub.items.map(item => (
                <Entry key={item.id} item={item} onSelect={onSelect} className="font-mono text-caption" />
              ))}
            </DropdownMenuSubContent>
          </DropdownMenuSub>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

interface EntryProps {
  item: GroupByItem;
  onSelect: (id: string) => void;
  className?: string;
}

/**
 * A false active becomes undefined, so that the attribute is left out.
 */
function Entry({ item: { id, label, active }, onSelect, className }: EntryProps) {
  return (
    <DropdownMenuItem aria-current={active || undefined} className={className} onSelect={() => onSelect(id)}>
      <span className="min-w-0 flex-1 wrap-anywhere">{label}</span>
      {active && <Check aria-hidden className="text-brand" />}
    </DropdownMenuItem>
  );
}

/*
 * Draws a menu item for an automatic task, with its icon, an on or off badge and a line of detail.
 * It holds no state: the caller says how things stand and opens the settings.
 */
import { ChevronRight, type LucideIcon } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Badge } from '#page/components/Badge.tsx';
import { DropdownMenuItem } from '#page/components/DropdownMenu.tsx';

interface AutomationRowProps {
  icon: LucideIcon;
  label: string;
  on: boolean;
  /**
   * Cut off when it doesn't fit; the full text is in the tooltip.
   */
  detail: string;
  /**
   * Runs on the menu item's select, so the keyboard works as well. The event's default isn't
   * prevented, so the menu closes as the settings open.
   */
  onClick: () => void;
}

/** Something that happens by itself, in a menu: whether it is on, and the way to its settings. */
export function AutomationRow({ icon: Icon, label, on, detail, onClick }: AutomationRowProps) {
  const { t } = useTranslation('bills');
  return (
    <DropdownMenuItem className="group min-h-11 data-highlighted:bg-brand/8" onSelect={onClick}>
      <span className="grid size-7 shrink-0 place-items-center rounded-control border border-border text-muted-foreground group-data-highlighted:border-brand/30 group-data-highlighted:text-brand">
        <Icon aria-hidden />
      </span>
      <span className="shrink-0">{label}</span>
      <Badge variant={on ? 'success' : 'secondary'}>{t(on ? 'overview.automationOn' : 'overview.automationOff')}</Badge>
      <span className="min-w-0 flex-1 truncate text-right text-caption text-muted-foreground" title={detail}>
        {detail}
      </span>
      <ChevronRight aria-hidden className="text-muted-foreground" />
    </DropdownMenuItem>
  );
}

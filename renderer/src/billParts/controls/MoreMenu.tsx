/*
 * Wraps the given children in a dropdown behind an icon button with an ellipsis. The caller
 * supplies the entries, and className reaches the menu's content, not the button.
 */
import { Ellipsis } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '#page/components/DropdownMenu.tsx';

/** What a toolbar has no room for. */
export function MoreMenu({ className, children }: { className?: string; children: ReactNode }) {
  const { t } = useTranslation('bills');
  // The button has no text of its own, so this one string is both its tooltip and its accessible
  // name.
  const label = t('toolbox.moreActions');
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button variant="outline" size="icon" title={label} aria-label={label}>
          <Ellipsis aria-hidden />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className={cn('min-w-48', className)}>
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/*
 * Lays out the button and menu that the sync controls share. The trigger and the menu's head show
 * the same state, the head adds a refresh item, and the caller fills the rest with its own
 * children. Nothing is fetched or remembered here: state comes in as props and clicks go out as
 * callbacks.
 */
import { CloudSync, RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import { Spinner } from '#page/components/Spinner.tsx';

interface SyncMenuProps {
  /** What the button is about. */
  name: string;
  /** How it stands, in a colour and in words. */
  dot: string;
  /**
   * Stands in the menu's head and, after the name, in the button's tooltip and accessible name, as
   * in "Sync status · Synced". The button itself has no visible text.
   */
  state: string;
  /**
   * A sync is under way: the button shows a spinner without the corner dot, and the dot in the
   * head pulses.
   */
  running: boolean;
  /**
   * The state is being read again, which is independent of `running`: it turns the refresh icon
   * and blocks that item alone.
   */
  refreshing: boolean;
  onRefresh: () => void;
  /**
   * Lets a caller poll just while the menu is open. When absent, the prop isn't passed on at all,
   * not even as undefined.
   */
  onOpenChange?: (open: boolean) => void;
  className: string;
  children: ReactNode;
}

/** A toolbar's button with a sign of how fresh the bills are, and what can be done about it. */
export function SyncMenu(props: SyncMenuProps) {
  const { name, dot, state, running, refreshing, onRefresh, onOpenChange, className, children } = props;
  const { t } = useTranslation('common');
  const label = `${name} · ${state}`;
  return (
    <DropdownMenu {...(onOpenChange && { onOpenChange })}>
      <DropdownMenuTrigger asChild>
        <Button variant="outline" size="icon" title={label} aria-label={label} className="relative">
          {running ? <Spinner className="text-brand" /> : <CloudSync aria-hidden />}
          {!running && <span className={cn('absolute top-1.5 right-1.5 size-1.5 rounded-full', dot)} />}
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" sideOffset={8} className={cn('p-2', className)}>
        <div className="flex items-center gap-2 pl-2">
          <span className={cn('size-2.5 shrink-0 rounded-full', dot, running && 'motion-safe:animate-pulse')} />
          <span className="min-w-0 flex-1 font-semibold">{state}</span>
          <DropdownMenuItem
            className="size-7 min-h-7 justify-center p-0 text-muted-foreground"
            title={t('refresh')}
            aria-label={t('refresh')}
            disabled={refreshing}
            onSelect={event => {
              // Selecting an item would close the menu, and the refreshed state would go unseen.
              event.preventDefault();
              onRefresh();
            }}
          >
            <RefreshCw aria-hidden className={cn('size-3.5!', refreshing && 'motion-safe:animate-spin')} />
          </DropdownMenuItem>
        </div>
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

interface SyncItemProps {
  label: string;
  /**
   * Apart from `disabled`, since an item can be blocked without any sync running, as for a bill
   * that is read-only.
   */
  running: boolean;
  disabled: boolean;
  onSync: () => void;
}

/** Starts a sync; the menu stays open and shows how it goes. */
export function SyncItem({ label, running, disabled, onSync }: SyncItemProps) {
  return (
    <DropdownMenuItem
      className="mt-1 justify-center bg-secondary font-medium"
      disabled={disabled}
      onSelect={event => {
        event.preventDefault();
        onSync();
      }}
    >
      {running ? <Spinner /> : <CloudSync aria-hidden />}
      {label}
    </DropdownMenuItem>
  );
}

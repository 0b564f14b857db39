/*
 * Shows a logo, a name and optional small lines for the current scope. The drawer context decides
 * the form: where the scope tree is docked this is plain text, elsewhere it is a button that opens
 * the tree. Both forms share the same content and base classes.
 */
import { ChevronsUpDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from './classNames.ts';
import { useBillsScopeDrawer } from './BillsScopeDrawerContext.ts';

interface ScopeSwitcherButtonProps {
  /** Of a provider, an organisation, or all accounts. */
  logo: ReactNode;
  name: ReactNode;
  /** An id. */
  subtitle?: ReactNode;
  caption?: ReactNode;
  /** Beside the name. */
  badges?: ReactNode;
  /** The name alone. */
  slim?: boolean;
  className?: string;
}

/** Says whose bill a view shows, and opens the scope tree unless that stands beside the view. */
export function ScopeSwitcherButton({
  logo,
  name,
  subtitle,
  caption,
  badges,
  slim = false,
  className,
}: ScopeSwitcherButtonProps) {
  const { t } = useTranslation('bills');
  const { open, docked } = useBillsScopeDrawer();
  // The negative left margin equals the padding of the button, so the logo begins at the same left
  // edge in both forms while the hover colour reaches a little beyond it.
  const look = cn(
    'flex w-[280px] min-w-0 items-center rounded-control text-left',
    slim ? 'h-9 gap-2' : 'min-h-9 gap-2.5',
    !docked && '-ml-1.5 px-1.5 transition-colors duration-150 hover:bg-accent',
    className,
  );
  // The name has a tooltip of its own just when docked, since the button already carries one. A
  // name made of elements gets none, because `title` takes plain text.
  const content = (
    <>
      {logo}
      <span className="min-w-0 flex-1">
        <span className="flex min-w-0 items-center gap-1.5">
          <span title={docked && typeof name === 'string' ? name : undefined} className="truncate font-semibold">
            {name}
          </span>
          {badges}
        </span>
        {!slim && subtitle && <SmallLine>{subtitle}</SmallLine>}
        {!slim && caption && <SmallLine>{caption}</SmallLine>}
      </span>
    </>
  );
  if (docked) return <div className={look}>{content}</div>;
  return (
    <button type="button" aria-haspopup="dialog" title={t('toolbox.switchScope')} className={look} onClick={open}>
      {content}
      <ChevronsUpDown aria-hidden className="size-4 shrink-0 text-muted-foreground" />
    </button>
  );
}

/**
 * A long id or caption is cut with an ellipsis instead of widening the switcher.
 */
function SmallLine({ children }: { children: ReactNode }) {
  return <span className="tnum block truncate text-[11px] leading-4 text-muted-foreground">{children}</span>;
}

import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';

interface PartyRowProps {
  id?: string;
  highlighted?: boolean;
  onOpen: () => void;
  /** Who it is; a press anywhere on the row opens them. */
  children: ReactNode;
  /** What the row tells at its end. */
  aside: ReactNode;
  /** Stands apart from the rest of the row. */
  menu?: ReactNode;
}

/** A row of the lists of people and teams. */
export function PartyRow({ id, highlighted = false, onOpen, children, aside, menu }: PartyRowProps) {
  const { t } = useTranslation('sharing');
  return (
    <li
      id={id}
      className={cn(
        'relative flex h-[52px] items-center gap-2 border-t border-rule px-4 transition-colors duration-150 first:border-t-0',
        'first:rounded-t-card last:rounded-b-card hover:bg-accent/60',
        highlighted && 'z-1 rounded-card ring-2 ring-info',
      )}
    >
      <button
        type="button"
        title={t('openDetail')}
        className="flex min-w-0 flex-1 items-center gap-3 rounded-control after:absolute after:inset-0"
        onClick={onOpen}
      >
        {children}
        {aside}
      </button>
      {menu && <span className="relative">{menu}</span>}
      <ChevronRight aria-hidden className="size-4 shrink-0 text-muted-on-shell" />
    </li>
  );
}

/*
 * Shows one priced part of a server as a card whose header is a button that opens and closes the
 * body. The header always carries the icon, name and cost, so prices can be compared with the
 * cards closed. The open state lives in the card and starts from `defaultOpen`; the parent can't
 * change it later except by making the card not expandable.
 */
import { ChevronRight, type LucideIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ResourceCost } from '#common/inventoryRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { costText } from '../detail/costText.ts';

interface ComponentCardProps {
  icon: LucideIcon;
  name: string;
  /**
   * Undefined when there is no price to tell; the "per month" text is then left out, as it is for
   * a cost that isn't available.
   */
  cost: ResourceCost | undefined;
  currency: string;
  /** Stands after the name. */
  util?: string;
  /** Something in it needs a look. */
  attn?: boolean;
  expandable?: boolean;
  defaultOpen?: boolean;
  children: ReactNode;
}

/** A part of a server that has a price of its own. */
export function ComponentCard({
  icon: Icon,
  name,
  cost,
  currency,
  util,
  attn = false,
  expandable = true,
  defaultOpen = false,
  children,
}: ComponentCardProps) {
  const { t } = useTranslation('resource');
  // `defaultOpen` counts at the first render alone; a later change of it has no effect.
  const [wasOpened, setOpened] = useState(defaultOpen);
  // A card that can't be expanded is closed whatever the state says, and if it becomes expandable
  // again, it returns to the state it had.
  const open = expandable && wasOpened;
  // The chevron is made invisible rather than removed, so the prices of all cards stay in line.
  // The body is mounted only while open, so whatever state its children hold is lost on closing.
  return (
    <section
      className={cn(
        'mb-2.5 overflow-hidden rounded-card border border-border bg-card',
        attn && 'shadow-[inset_2px_0_0_var(--color-orange)]',
      )}
    >
      <button
        type="button"
        disabled={!expandable}
        aria-expanded={expandable ? open : undefined}
        className="flex min-h-9 w-full items-center gap-2.5 px-4 py-1.5 text-left enabled:hover:bg-accent/55"
        onClick={() => setOpened(!open)}
      >
        <Icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
        <span className="font-semibold">{name}</span>
        {util && <span className="truncate text-caption text-muted-foreground">{util}</span>}
        <span className="tnum ml-auto shrink-0">
          <MoneyFigures text={costText(cost, currency)} />
          {cost?.available && <span className="text-caption text-muted-foreground">{` ${t('detail.perMonth')}`}</span>}
        </span>
        <ChevronRight
          aria-hidden
          className={cn(
            'size-3.5 shrink-0 text-muted-foreground transition-transform duration-150',
            open && 'rotate-90',
            !expandable && 'invisible',
          )}
        />
      </button>
      {open && <div className="border-t border-rule p-4">{children}</div>}
    </section>
  );
}

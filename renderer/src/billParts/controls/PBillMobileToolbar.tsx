/*
 * Lays out the parts it is given in a card, in a fixed order: scope and menu share the first row,
 * then account, extra, date and footer follow. It holds no state.
 */
import type { ReactNode } from 'react';

interface PBillMobileToolbarProps {
  scope: ReactNode;
  menu?: ReactNode;
  account?: ReactNode;
  extra?: ReactNode;
  date?: ReactNode;
  /**
   * If absent, the ruled strip goes as well.
   */
  footer?: ReactNode;
}

/** A toolbar without room for its wide form: its parts one below the other. */
export function PBillMobileToolbar({ scope, menu, account, extra, date, footer }: PBillMobileToolbarProps) {
  return (
    <div className="flex flex-col gap-2 rounded-card border border-border bg-card p-3">
      <div className="flex items-center gap-2">
        <div className="min-w-0 flex-1">{scope}</div>
        {menu}
      </div>
      {account}
      {extra}
      {date && <div className="flex items-center gap-2">{date}</div>}
      {footer && <div className="-mx-3 border-t border-rule px-3 pt-2">{footer}</div>}
    </div>
  );
}

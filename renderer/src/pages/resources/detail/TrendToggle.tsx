/*
 * Shows a button that opens and closes its children; closing unmounts them, so whatever state they
 * hold themselves is gone when they are opened again.
 */
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';

interface TrendToggleProps {
  /**
   * On the button only while it is closed; once open, the text for hiding takes its place.
   */
  label: string;
  /** Is only there, and reads, while it is open. */
  children: ReactNode;
}

export function TrendToggle({ label, children }: TrendToggleProps) {
  const { t } = useTranslation('resource');
  const [open, setOpen] = useState(false);
  return (
    <div className="mt-2">
      <button
        type="button"
        aria-expanded={open}
        className="rounded-control text-caption text-muted-foreground hover:text-foreground"
        onClick={() => setOpen(!open)}
      >
        {open ? `${t('detail.hideTrend')} ▴` : `${label} ▾`}
      </button>
      {open && <div className="mt-2">{children}</div>}
    </div>
  );
}

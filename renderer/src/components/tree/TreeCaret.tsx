/*
 * Draws the arrow of a line that opens and closes, as a button or as the icon alone. The open
 * state lies with the caller: `expanded` comes in, and a press only calls `onToggle`.
 */
import { ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '../classNames.ts';

interface TreeCaretProps {
  expanded: boolean;
  onToggle: () => void;
  disabled?: boolean;
}

export function TreeCaret({ expanded, onToggle, disabled = false }: TreeCaretProps) {
  const { t } = useTranslation('bills');
  return (
    <button
      type="button"
      aria-label={t('scope.toggleAccountList')}
      aria-expanded={expanded}
      disabled={disabled}
      className="grid h-full w-6 shrink-0 place-items-center rounded-control text-muted-foreground hover:text-foreground disabled:opacity-30"
      onClick={onToggle}
    >
      <CaretIcon expanded={expanded} />
    </button>
  );
}

/**
 * Hidden from screen readers, so the element around it has to tell the state, as the button does
 * with `aria-expanded`.
 */
export function CaretIcon({ expanded }: { expanded: boolean }) {
  return (
    <ChevronRight
      aria-hidden
      className={cn('size-3.5 shrink-0 transition-transform duration-150', expanded && 'rotate-90')}
    />
  );
}

import { FolderSymlink } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';

interface MountBadgeProps {
  /** Makes it a button. */
  onClick?: () => void;
  size?: 'sm' | 'md';
  title?: string;
}

const sizes = { sm: 'size-5 [&_svg]:size-3', md: 'size-6 [&_svg]:size-3.5' };

/** Marks what comes from another organisation. */
export function MountBadge({ onClick, size = 'sm', title }: MountBadgeProps) {
  const { t } = useTranslation('bills');
  const label = title ?? t('allocation.mounted');
  const look = cn(
    'relative inline-flex shrink-0 items-center justify-center rounded-[4px] bg-warning/12 text-warning-ink',
    sizes[size],
  );
  if (!onClick) {
    return (
      <span title={label} className={look}>
        <FolderSymlink aria-hidden />
        <span className="sr-only">{label}</span>
      </span>
    );
  }
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      className={cn(look, 'transition-colors duration-150 hover:bg-warning/25')}
      onClick={event => {
        event.stopPropagation();
        onClick();
      }}
    >
      <FolderSymlink aria-hidden />
    </button>
  );
}

import type { ReactNode } from 'react';
import { cn } from '#page/components/classNames.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { providerName } from '#page/config/providers.ts';

interface ProviderTileProps {
  type: string;
  onClick: () => void;
  /** Behind the name. */
  badge?: ReactNode;
  className?: string;
}

/** Leads to the form that connects an account of this provider. */
export function ProviderTile({ type, onClick, badge, className }: ProviderTileProps) {
  const name = providerName(type);
  return (
    <button
      type="button"
      title={name}
      onClick={onClick}
      className={cn(
        'flex h-10 min-w-0 items-center gap-2.5 rounded-control px-2 text-left transition-colors duration-150 hover:bg-accent',
        'focus-visible:-outline-offset-2',
        className,
      )}
    >
      <ProviderLogo type={type} />
      <span className="line-clamp-2 min-w-0 flex-1 leading-4 wrap-break-word">{name}</span>
      {badge}
    </button>
  );
}

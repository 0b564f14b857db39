import { Bell } from 'lucide-react';
import { webhookLogo } from '../../config/channelKinds.ts';
import { cn } from '../classNames.ts';
import { SIZE_CLASS } from '../ProviderLogo.tsx';

interface ChannelLogoProps {
  /** A channel's kind. */
  type: string;
  size?: keyof typeof SIZE_CLASS;
  className?: string;
}

export function ChannelLogo({ type, size = 'sm', className }: ChannelLogoProps) {
  const logo = webhookLogo(type);
  return (
    <span
      className={cn(
        'relative inline-flex shrink-0 items-center justify-center overflow-hidden',
        'after:absolute after:inset-0 after:rounded-[inherit] after:border after:border-black/10',
        !logo && 'bg-secondary text-muted-on-shell',
        SIZE_CLASS[size],
        className,
      )}
    >
      {logo ? (
        <img src={logo} alt={type} draggable={false} className="size-full object-contain" />
      ) : (
        <Bell aria-hidden className="size-3/5" />
      )}
    </span>
  );
}

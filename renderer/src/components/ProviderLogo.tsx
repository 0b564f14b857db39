/*
 * Shows the logo for a provider type code in a rounded tile of one of five sizes.
 */
import { customLogo, providerLogo } from '../config/providers.ts';
import { cn } from './classNames.ts';

/**
 * The size and the corner radius are chosen together here; the border drawn over the logo inherits
 * that radius.
 */
export const SIZE_CLASS = {
  xs: 'size-5 rounded-[5px]',
  sm: 'size-7 rounded-control',
  base: 'size-9 rounded-[7px]',
  md: 'size-10 rounded-card',
  lg: 'size-12 rounded-card',
};

interface ProviderLogoProps {
  /** A provider type code. */
  type?: string | null;
  size?: keyof typeof SIZE_CLASS;
  className?: string;
}

/**
 * A code without a logo of its own gets `customLogo`. The code is also the alternative text; with
 * no code that text is empty, which hides the image from screen readers.
 */
export function ProviderLogo({ type, size = 'sm', className }: ProviderLogoProps) {
  return (
    <span
      className={cn(
        'relative inline-flex shrink-0 overflow-hidden',
        // The border lies over the mark, which fills the tile with its own colour.
        'after:absolute after:inset-0 after:rounded-[inherit] after:border after:border-black/10',
        SIZE_CLASS[size],
        className,
      )}
    >
      <img
        src={providerLogo(type) ?? customLogo}
        alt={type ?? ''}
        draggable={false}
        className="size-full object-contain"
      />
    </span>
  );
}

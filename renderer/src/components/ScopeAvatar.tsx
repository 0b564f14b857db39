import { Avatar } from 'radix-ui';
import { cn } from './classNames.ts';

const sizes = {
  xs: 'size-5 text-[9px]',
  sm: 'size-6 text-[10px]',
  md: 'size-7 text-[12px]',
  lg: 'size-10 text-[16px]',
};

const TINTS = [
  'bg-chart-1/18 text-chart-1',
  'bg-chart-4/18 text-chart-4',
  'bg-chart-6/18 text-chart-6',
  'bg-chart-5/18 text-chart-5',
  'bg-chart-3/18 text-chart-3',
  'bg-chart-2/18 text-chart-2',
];

/** The letter that stands for a name. */
export function initialOf(name: string): string {
  // A character that the user sees may be several in the text.
  const [first] = new Intl.Segmenter().segment(name.trim());
  return first?.segment.toUpperCase() ?? '';
}

/** One name always gets one tint. */
export function tintFor(name: string): string {
  let sum = 0;
  for (const character of name.trim()) sum = (sum * 31 + character.codePointAt(0)!) % 9973;
  return TINTS[sum % TINTS.length]!;
}

/** The letter of an organisation, a cost centre or anything else that is not a cloud account. */
export function ScopeAvatar({ name, size = 'md' }: { name: string; size?: keyof typeof sizes }) {
  return (
    <Avatar.Root aria-hidden className={cn('inline-flex shrink-0 rounded-full', sizes[size], tintFor(name))}>
      <Avatar.Fallback
        className={cn(
          'flex size-full items-center justify-center rounded-full leading-none font-semibold',
          // Darker than its tint's own colour, or lighter in the dark theme, so that a small letter can be read.
          'text-[color-mix(in_srgb,currentColor_66%,rgb(var(--foreground)))]',
        )}
      >
        {initialOf(name)}
      </Avatar.Fallback>
    </Avatar.Root>
  );
}

/** Colour roles of a chip. */
export type ChipTone = 'grey' | 'blue' | 'orange' | 'red' | 'warning' | 'destructive';

export const CHIP_TONE: Record<ChipTone, string> = {
  grey: 'bg-foreground/6 text-muted-on-shell',
  blue: 'bg-info/12 text-info-ink',
  orange: 'bg-orange/12 text-orange',
  red: 'bg-destructive/12 text-destructive-ink',
  warning: 'bg-warning/12 text-warning-ink',
  destructive: 'bg-destructive/12 text-destructive-ink',
};

/** What a product's flags are called and how they look, in the order in which its filter offers them. */
export type FlagMeta = Readonly<Record<string, { labelKey: string; tone: ChipTone }>>;

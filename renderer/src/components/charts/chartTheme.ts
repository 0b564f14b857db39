import { prefersReducedMotion } from '../prefersReducedMotion.ts';

/** "bill": the charts of all bill views; "inventory": those of the resource inventory and the budgets. */
export type ChartVariant = 'bill' | 'inventory';

export interface ChartTheme {
  /** Series, slices and nodes take them in turn. */
  colors: string[];
  grid: string;
  axisTick: string;
  /** The band behind a hovered bar. */
  cursorFill: string;
}

export interface BillChartTheme extends ChartTheme {
  /** Fills of treemap groups, on which white text is readable in both themes. */
  areaColors: string[];
  legend: string;
  panelBg: string;
  /** Marks of anomalies. */
  destructive: string;
}

export interface ChartThemes {
  bill: BillChartTheme;
  inventory: ChartTheme;
}

export const CHART_VARS = ['--chart-1', '--chart-2', '--chart-3', '--chart-4', '--chart-5', '--chart-6'];

export const FALLBACK_COLORS = [
  'rgb(96 165 250)',
  'rgb(52 211 153)',
  'rgb(251 191 36)',
  'rgb(167 139 250)',
  'rgb(244 114 182)',
  'rgb(45 212 191)',
];

export const AREA_COLORS = ['#2563eb', '#047857', '#b45309', '#7c3aed', '#be185d', '#0f766e'];

const fallbacks: ChartThemes = {
  bill: {
    colors: FALLBACK_COLORS,
    grid: 'rgb(38 38 42)',
    axisTick: 'rgb(122 122 122)',
    cursorFill: 'rgba(127, 127, 127, 0.08)',
    areaColors: AREA_COLORS,
    legend: 'rgb(122 122 122)',
    panelBg: 'rgb(24 24 27)',
    destructive: 'rgb(248 113 113)',
  },
  inventory: {
    colors: [
      'rgb(37 99 235)',
      'rgb(5 150 105)',
      'rgb(217 119 6)',
      'rgb(124 58 237)',
      'rgb(219 39 119)',
      'rgb(13 148 136)',
    ],
    grid: 'rgb(229 229 234)',
    axisTick: 'rgb(113 113 130)',
    cursorFill: 'rgb(113 113 130 / 0.08)',
  },
};

/** Pixels, of tick labels and legends. */
export const AXIS_TICK_FONT_SIZE = 11;

/** What every axis of days or months sets alike. */
export const TIME_AXIS_TICKS = { interval: 'preserveStartEnd', minTickGap: 28, tickMargin: 8 } as const;

/** How marks appear: briefly, and not at all for those who asked for less motion. */
export const CHART_MOTION = {
  isAnimationActive: !prefersReducedMotion,
  animationDuration: 180,
  animationEasing: 'ease-out',
} as const;

/** The focus ring of a chart of slices follows them, not their box. The Tab key stops once, and the arrows go round. */
export const RING_FOCUS =
  '[&_*]:outline-none [&:has(:focus-visible)_.recharts-pie]:drop-shadow-[0_0_2px_rgb(var(--brand))]';

/** A colour of the style sheet, which holds its three channels; undefined when it isn't set. */
export function readVar(style: Pick<CSSStyleDeclaration, 'getPropertyValue'>, name: string): string | undefined {
  const channels = style.getPropertyValue(name).trim();
  return channels ? `rgb(${channels})` : undefined;
}

/** The colours of the theme that is on now. */
export function measureTheme<Variant extends ChartVariant = 'bill'>(variant?: Variant): ChartThemes[Variant];
export function measureTheme(variant: ChartVariant = 'bill'): ChartTheme | BillChartTheme {
  const fallback = fallbacks[variant];
  if (typeof document === 'undefined' || typeof window === 'undefined') return fallback;
  const themed = variant === 'inventory' && document.querySelector('.qan-ui[data-theme]');
  const style = getComputedStyle(themed || document.documentElement);

  const colors = CHART_VARS.map(name => readVar(style, name)).filter(color => color !== undefined);
  const muted = readVar(style, '--muted-foreground');
  const shared: ChartTheme = {
    colors: colors.length ? colors : fallback.colors,
    grid: readVar(style, '--chart-grid') ?? fallback.grid,
    axisTick: muted ?? fallback.axisTick,
    cursorFill: muted?.replace(')', ' / 0.08)') ?? fallback.cursorFill,
  };
  if (variant === 'inventory') return shared;
  return {
    ...shared,
    areaColors: AREA_COLORS,
    legend: shared.axisTick,
    panelBg: readVar(style, '--card') ?? fallbacks.bill.panelBg,
    destructive: readVar(style, '--destructive') ?? fallbacks.bill.destructive,
  };
}

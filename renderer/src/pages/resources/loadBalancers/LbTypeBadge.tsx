/*
 * Names load balancer types and draws them as coloured badges, with a fallback for codes it
 * doesn't know.
 */
import type { TFunction } from 'i18next';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { NoValue } from '#page/components/NoValue.tsx';

/**
 * The table's filter offers its options in this order.
 */
export const LB_TYPE_KEYS = ['clb', 'alb', 'nlb'] as const;

const TEXTS: Record<string, string> = {
  clb: 'resource:lb.type.clb',
  alb: 'resource:lb.type.alb',
  nlb: 'resource:lb.type.nlb',
};

/** The name of a type; of one that isn't known its code. */
export const lbTypeText = (code: string, t: TFunction<'resource'>): string =>
  Object.hasOwn(TEXTS, code) ? t(TEXTS[code]!) : code;

/**
 * Checked with Object.hasOwn, so a code such as "toString" can't pick up an inherited member; it
 * gets the neutral colours.
 */
const LB_TYPE_CLS: Record<string, string> = {
  clb: 'bg-info/12 text-info-ink',
  alb: 'bg-chart-4/12 text-chart-4',
  nlb: 'bg-chart-6/12 text-chart-6',
};

export function LbTypeBadge({ code, large = false }: { code: string | undefined; large?: boolean }) {
  const { t } = useTranslation('resource');
  // An empty code also ends here. The hook above must stay ahead of this return.
  if (!code) return <NoValue />;
  return (
    <span
      className={cn(
        'inline-flex items-center rounded-[4px] font-medium',
        large ? 'h-5 px-2 text-caption' : 'h-[18px] px-1.5 text-[11px]',
        (Object.hasOwn(LB_TYPE_CLS, code) && LB_TYPE_CLS[code]) || 'bg-foreground/6 text-muted-on-shell',
      )}
    >
      {lbTypeText(code, t)}
    </span>
  );
}

/*
 * Shows how full the model's context window is and, for one engine, how much of the subscription
 * is used, each as a small button with a card. `percentUsed` turns token counts into a percentage,
 * or into undefined if there is nothing to divide, and that undefined changes both the button's
 * text and the card's body. `Pill` draws the button and the card's heading, while its caller
 * supplies the body.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { percentText } from '#common/percentText.ts';
import { numberText } from '#common/numberText.ts';
import type { AgentLimits, AgentUsage } from '#bridge/agent.ts';
import { Progress } from '#page/components/Progress.tsx';
import { HoverCard, HoverCardContent, HoverCardTrigger } from './chat/primitives/HoverCard.tsx';
import { fmtReset, windowLabel } from './contextTexts.ts';

interface ContextPillProps {
  usage: AgentUsage | null;
  limits: AgentLimits | null;
  /**
   * Subscription usage appears only for `codex`, and only if at least one limit window is known.
   */
  engine: string;
}

const fmtTokens = (tokens: number) => numberText(Math.round(tokens));

/**
 * 50,000 tokens in a window of 200,000 give 25. A missing count gives undefined, and so does a
 * missing or zero window, which would otherwise be divided by. A count above the window stops at
 * 100, so the bar cannot overflow.
 */
function percentUsed(usage: AgentUsage | null): number | undefined {
  const { contextTokens, contextWindow = 0 } = usage ?? {};
  if (contextTokens === undefined || contextWindow <= 0) return undefined;
  return Math.min(100, Math.max(0, (contextTokens / contextWindow) * 100));
}

/** How much of the model's window the conversation takes, and of the user's subscription where there is one. */
export function ContextPill({ usage, limits, engine }: ContextPillProps) {
  const { t } = useTranslation('agent');
  // The button rounds it to a whole number, while the card hands the exact value to `percentText`.
  const percent = percentUsed(usage);
  // Either window can be missing. Filtering keeps the primary one in front of the secondary.
  const windows = [limits?.primary, limits?.secondary].filter(each => each !== undefined);
  return (
    <>
      <Pill
        label={t('context.window')}
        text={percent === undefined ? t('context.label') : `${t('context.label')} ${Math.round(percent)}%`}
        aside={
          usage?.contextTokens !== undefined &&
          Boolean(usage.contextWindow) &&
          `${fmtTokens(usage.contextTokens)} / ${fmtTokens(usage.contextWindow!)}`
        }
      >
        {percent === undefined ? (
          <p className="text-muted-foreground">{t('context.afterAsk')}</p>
        ) : (
          <>
            <Progress value={percent} />
            <p className="mt-1 text-right text-muted-foreground">{percentText(percent)}</p>
          </>
        )}
      </Pill>
      {engine === 'codex' && windows.length > 0 && (
        <Pill
          label={t('context.subscriptionUsage')}
          text={t('context.subscriptionUsage')}
          aside={limits?.planType && `${limits.planType} ${t('context.plan')}`}
        >
          {windows.map(({ usedPercent, windowMins, resetsAt }, index) => (
            // The first is always the shorter one.
            <div key={index} className="mt-2 first:mt-0">
              <p className="mb-1 flex justify-between gap-2">
                <span>{windowLabel(t, windowMins)}</span>
                <span className="text-muted-foreground">{`${usedPercent.toFixed(1)}% · ${fmtReset(t, resetsAt)}`}</span>
              </p>
              <Progress value={usedPercent} />
            </div>
          ))}
        </Pill>
      )}
    </>
  );
}

interface PillProps {
  /**
   * Names the button for screen readers and heads the card.
   */
  label: string;
  text: string;
  /** Beside the card's heading. */
  aside: ReactNode;
  children: ReactNode;
}

/**
 * A falsy `aside` is left out, so callers can pass the result of an `&&` directly.
 */
function Pill({ label, text, aside, children }: PillProps) {
  return (
    <HoverCard openDelay={100} closeDelay={150}>
      <HoverCardTrigger asChild>
        <button
          type="button"
          aria-label={label}
          className="tnum h-7 shrink-0 rounded-control px-2 text-[13px] text-muted-on-shell hover:bg-accent hover:text-foreground"
        >
          {text}
        </button>
      </HoverCardTrigger>
      <HoverCardContent side="top" align="end" className="tnum w-64 text-caption">
        <div className="mb-2 flex items-baseline justify-between gap-2">
          <h3 className="font-medium">{label}</h3>
          {aside && <span className="text-muted-foreground">{aside}</span>}
        </div>
        {children}
      </HoverCardContent>
    </HoverCard>
  );
}

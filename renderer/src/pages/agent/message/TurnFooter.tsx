/*
 * Draws the line under a turn, with meters on the left and actions on the right, or nothing when
 * it has neither. While live is given, a ticking text shows the seconds and tokens so far; without
 * it the line is joined from the figures kept in the turn.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { useTimeAgo } from '#page/components/useTimeAgo.ts';
import type { LiveMeters, Turn } from '../chat/turns.ts';
import { AiProviderLogo } from '../engines/AiProviderLogo.tsx';
import { fmtCost, fmtElapsed, fmtTokens } from './meterTexts.ts';

/**
 * Rounds to the nearest second: 1600 ms becomes 2, where the live counter, which rounds down,
 * shows 1.
 */
const toSeconds = (milliseconds: number) => Math.round(milliseconds / 1000);

/**
 * Keeps the clock in a component of its own, so that each tick renders this text and not the whole
 * footer.
 */
function LiveTexts({ startedAt, usage }: LiveMeters) {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  // The clock is renewed once a second, so a start just after its last tick would give a negative
  // time without the lower bound.
  const seconds = Math.max(0, Math.floor((now - startedAt) / 1000));
  return [fmtElapsed(seconds), ...(usage?.totalTokens ? [fmtTokens(usage.totalTokens)] : [])].join(' · ');
}

interface TurnFooterProps {
  turn: Turn;
  live?: LiveMeters | undefined;
  engineLogo?: string | undefined;
  actions?: ReactNode;
}

/** Who answered, how long it took and what it used. */
export function TurnFooter({ turn, live, engineLogo, actions }: TurnFooterProps) {
  const { t } = useTranslation('agent');
  const { elapsedMs, tokens, costUsd, at } = turn;
  const ago = useTimeAgo(at);
  // Compared with undefined, so that a measured zero still gets its text; the filter drops the
  // false that a missing figure leaves.
  const pieces = [
    elapsedMs !== undefined && `${t('chat.elapsed')} ${fmtElapsed(toSeconds(elapsedMs))}`,
    tokens !== undefined && fmtTokens(tokens),
    costUsd !== undefined && fmtCost(costUsd),
    ago,
  ].filter(Boolean);
  const hasMeters = live !== undefined || elapsedMs !== undefined || tokens !== undefined || at !== undefined;
  if (!hasMeters && !actions) return null;
  return (
    <div className="flex min-h-6 items-center gap-2 text-[11px] text-muted-foreground">
      {hasMeters && (
        <>
          <AiProviderLogo logo={engineLogo} className={cn(live && 'motion-safe:animate-pulse')} />
          <span className="tnum min-w-0 truncate">{live ? <LiveTexts {...live} /> : pieces.join(' · ')}</span>
        </>
      )}
      {actions && <div className="ml-auto flex shrink-0 gap-1">{actions}</div>}
    </div>
  );
}

/*
 * Draws the button that toggles the agent, marked as pressed while open is true. When AI is turned
 * off it changes its colour, icon and text but stays clickable, and a click still goes to the
 * parent's onToggle.
 */
import { BotOff, Sparkles } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { useAiEnabled } from '../context/useAiEnabled.ts';

/** The agent's name, the same in every language. */
const AGENT_NAME = 'Ombrel';

export function AgentButton({ open, onToggle }: { open: boolean; onToggle: () => void }) {
  const { t } = useTranslation('agent');
  const { enabled, ready } = useAiEnabled();
  // Until ready is true the button looks as if the agent were on, so that it doesn't flash the off
  // state while the setting is still unknown.
  const off = ready && !enabled;
  const offText = t('availability.off');
  return (
    <button
      type="button"
      aria-pressed={open}
      aria-label={off ? `${AGENT_NAME} · ${offText}` : AGENT_NAME}
      title={off ? offText : AGENT_NAME}
      className={cn(
        'flex h-7 shrink-0 items-center gap-1.5 rounded-control px-2.5 text-caption font-semibold transition-colors duration-120',
        off && 'bg-foreground/6 text-muted-on-shell hover:bg-foreground/10',
        !off && 'bg-brand text-brand-foreground hover:bg-brand/90',
        !off && open && 'bg-[color-mix(in_srgb,rgb(var(--brand)),black_18%)]',
      )}
      onClick={onToggle}
    >
      {off ? <BotOff aria-hidden className="size-3.5" /> : <Sparkles aria-hidden className="size-3.5" />}
      {AGENT_NAME}
      {off && <span className="font-normal">{`· ${offText}`}</span>}
    </button>
  );
}

/*
 * Draws the row of tools for a question: settings, web search, the model picker and the usage
 * pills. Web search is the one setting saved from here, through `changeDefaults`; the rest is
 * passed down or called back to the owner. The row holds no copy of what it shows, so a change
 * becomes visible when the owner hands down new props.
 */
import { Globe, SlidersHorizontal } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { AgentLimits, AgentUsage } from '#bridge/agent.ts';
import { cn } from '#page/components/classNames.ts';
import { useSave } from '#page/components/useSave.ts';
import { ContextPill } from './ContextPill.tsx';
import { changeDefaults } from './engines/changeDefaults.ts';
import { ModelPicker } from './engines/ModelPicker.tsx';
import type { Engines } from './engines/useEngines.ts';

interface InputToolsProps {
  engines: Engines;
  /** Of the open conversation, else of the next one. */
  engine: string;
  model: string;
  /** A conversation is open. */
  engineLocked: boolean;
  /**
   * Gets engine and model together, as one choice can change both.
   */
  onPick: (engine: string, model: string) => void;
  usage: AgentUsage | null;
  limits: AgentLimits | null;
  onOpenSettings: () => void;
}

/**
 * Shared by the two plain buttons; the one for web search adds the brand colour while it is on.
 */
const tool =
  'flex h-7 shrink-0 items-center gap-1.5 rounded-control px-2 text-[13px] text-muted-on-shell hover:bg-accent hover:text-foreground';

/** Only the icons are left where the conversation is narrow. */
const toolText = 'hidden @min-[760px]/chat:inline';

/** What the agent works with, under the field for the question. */
export function InputTools({
  engines: { engines, defaults },
  engine,
  model,
  engineLocked,
  onPick,
  usage,
  limits,
  onOpenSettings,
}: InputToolsProps) {
  const { t } = useTranslation('agent');
  const { save } = useSave(changeDefaults, { failed: t('common:state.error') });
  // Comes from the defaults and not from the open conversation, so the button shows and flips the
  // same setting whichever conversation is open. A press saves the opposite of the value shown.
  const { webSearch } = defaults;
  return (
    <div className="flex min-w-0 items-center gap-0.5">
      <button
        type="button"
        aria-label={t('toolbar.settings')}
        title={t('toolbar.settings')}
        className={tool}
        onClick={onOpenSettings}
      >
        <SlidersHorizontal aria-hidden className="size-4" />
        <span className={toolText}>{t('toolbar.settings')}</span>
      </button>
      <button
        type="button"
        aria-label={t('toolbar.web')}
        aria-pressed={webSearch}
        title={webSearch ? t('toolbar.webOn') : t('toolbar.webOff')}
        className={cn(tool, webSearch && 'text-brand hover:text-brand')}
        onClick={() => void save({ webSearch: !webSearch })}
      >
        <Globe aria-hidden className="size-4" />
        <span className={toolText}>{t('toolbar.web')}</span>
      </button>
      <ModelPicker engines={engines} engine={engine} model={model} engineLocked={engineLocked} onChange={onPick} />
      <ContextPill usage={usage} limits={limits} engine={engine} />
    </div>
  );
}

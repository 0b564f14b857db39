import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { usePeriodLabel } from '#page/components/period/usePeriodLabel.ts';
import type { PromptAbout, SentPrompt } from '../scope/sentPrompt.ts';

/** A question as it was typed, with what it was about. The view that was sent along is folded away. */
export function UserMessage({ label, about, context }: Pick<SentPrompt, 'label' | 'about' | 'context'>) {
  const { t } = useTranslation('agent');
  const [open, setOpen] = useState(false);
  return (
    <>
      {label && <p className="wrap-anywhere whitespace-pre-wrap">{label}</p>}
      {about && context === undefined && (
        <p className="text-caption wrap-anywhere text-muted-on-shell">
          <About {...about} />
        </p>
      )}
      {about && context !== undefined && (
        <button
          type="button"
          aria-expanded={open}
          title={t('chat.contextAttached')}
          className="mt-0.5 flex items-center gap-1 text-left text-caption text-muted-on-shell hover:text-foreground"
          onClick={() => setOpen(!open)}
        >
          <ChevronRight
            aria-hidden
            className={cn('size-3.5 shrink-0 transition-transform duration-120', open && 'rotate-90')}
          />
          <span className="min-w-0 wrap-anywhere">
            <About {...about} />
          </span>
        </button>
      )}
      {open && (
        <pre className="mt-1.5 max-h-60 overflow-y-auto rounded-control border border-border bg-background p-2 font-mono text-[11px] leading-4 wrap-anywhere whitespace-pre-wrap text-muted-foreground">
          {context}
        </pre>
      )}
    </>
  );
}

function About({ who, period }: PromptAbout) {
  const { t } = useTranslation('agent');
  const periodLabel = usePeriodLabel();
  return (
    <>
      {who ?? t('homeScope.allAccounts')}
      {period && <span className="whitespace-nowrap">{` · ${periodLabel(period)}`}</span>}
    </>
  );
}

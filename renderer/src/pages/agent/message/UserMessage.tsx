/*
 * Shows the typed question with its line breaks kept and, if a context came along, a button that
 * unfolds it below.
 */
import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import type { SentPrompt } from '../scope/sentPrompt.ts';

/** A question as it was typed, with the view that was sent along folded away. */
export function UserMessage({ label, context }: Pick<SentPrompt, 'label' | 'context'>) {
  const { t } = useTranslation('agent');
  // Each message holds its own state and starts folded.
  const [open, setOpen] = useState(false);
  // The button depends on the context being defined, so an empty context still gets one. The `pre`
  // is in the document just while it is open, and its height is capped so that a long context
  // scrolls inside the message.
  return (
    <>
      <p className="wrap-anywhere whitespace-pre-wrap">{label}</p>
      {context !== undefined && (
        <button
          type="button"
          aria-expanded={open}
          className="mt-0.5 flex items-center gap-1 text-caption text-muted-on-shell hover:text-foreground"
          onClick={() => setOpen(!open)}
        >
          <ChevronRight aria-hidden className={cn('size-3.5 transition-transform duration-120', open && 'rotate-90')} />
          {t('chat.contextAttached')}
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

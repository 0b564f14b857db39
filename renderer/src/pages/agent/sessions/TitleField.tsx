import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';

interface TitleFieldProps {
  title: string;
  /** Called once: with the new title, or with nothing to keep the old one. */
  onDone: (title?: string) => void;
}

/** A conversation's title while the user writes it. */
export function TitleField({ title, onDone }: TitleFieldProps) {
  const { t } = useTranslation('agent');
  const field = useRef<HTMLInputElement>(null);
  // A field that goes is left as well: that must not count as a second answer.
  const done = useRef(false);
  const finish = (entered?: string) => {
    if (done.current) return;
    done.current = true;
    onDone(entered?.trim() || undefined);
  };
  useEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, []);
  return (
    <input
      ref={field}
      aria-label={t('sidebar.rename')}
      defaultValue={title}
      className="h-6 min-w-0 flex-1 rounded-[4px] bg-background px-1.5 outline-1 outline-brand select-text"
      onBlur={event => finish(event.target.value)}
      onKeyDown={event => {
        // Enter and Escape belong to the input method while it offers candidates.
        if (event.nativeEvent.isComposing) return;
        if (event.key === 'Enter') finish(event.currentTarget.value);
        if (event.key === 'Escape') {
          // It closes nothing else.
          event.preventDefault();
          finish();
        }
      }}
    />
  );
}

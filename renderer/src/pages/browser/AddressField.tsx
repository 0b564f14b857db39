import { Globe, X } from 'lucide-react';
import { type KeyboardEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { normalizeInput } from './addresses.ts';

interface AddressFieldProps {
  address: string;
  /** What the view told last: with each such word the field takes the address, except while the user works in it. */
  told: unknown;
  onGo: (address: string) => void;
  /** The tab was opened without an address. */
  fresh: boolean;
}

export function AddressField({ address, told, onGo, fresh }: AddressFieldProps) {
  const { t } = useTranslation(['agent', 'common']);
  const field = useRef<HTMLInputElement>(null);
  const [text, setText] = useState(address);
  const [editing, setEditing] = useState(false);
  const [heard, setHeard] = useState(told);
  if (told !== heard) {
    setHeard(told);
    if (!editing) setText(address);
  }

  const edit = (typed: string) => {
    setEditing(true);
    setText(typed);
  };
  const pressKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') {
      const wanted = normalizeInput(text);
      setText(wanted);
      setEditing(false);
      onGo(wanted);
      field.current?.blur();
    } else if (event.key === 'Escape') {
      setText(address);
      field.current?.blur();
    }
  };
  return (
    <div className="relative ml-1 flex min-w-0 flex-1 items-center">
      <Globe aria-hidden className="pointer-events-none absolute left-2.5 size-4 text-muted-foreground" />
      <input
        ref={field}
        // A new tab is opened to go somewhere.
        // oxlint-disable-next-line jsx-a11y/no-autofocus
        autoFocus={fresh}
        aria-label={t('browser.addressPlaceholder')}
        placeholder={t('browser.addressPlaceholder')}
        spellCheck={false}
        className="h-8 w-full rounded-control bg-secondary pr-8 pl-8 outline-offset-0"
        value={text}
        onFocus={event => {
          setEditing(true);
          event.currentTarget.select();
        }}
        onBlur={() => setEditing(false)}
        onChange={event => edit(event.currentTarget.value)}
        onKeyDown={pressKey}
      />
      {text && (
        <button
          type="button"
          aria-label={t('common:select.clear')}
          title={t('common:select.clear')}
          className="absolute right-1.5 grid size-5 place-items-center rounded text-muted-foreground hover:bg-accent hover:text-foreground"
          onClick={() => {
            edit('');
            field.current?.focus();
          }}
        >
          <X aria-hidden className="size-3.5" />
        </button>
      )}
    </div>
  );
}

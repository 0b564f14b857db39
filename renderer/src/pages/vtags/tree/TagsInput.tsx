import { X } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '#page/components/IconButton.tsx';

interface TagsInputProps {
  id: string;
  values: readonly string[];
  onChange: (values: string[]) => void;
  placeholder: string;
}

/** Several short texts in one field. Enter, a comma or leaving the field ends each. */
export function TagsInput({ id, values, onChange, placeholder }: TagsInputProps) {
  const { t } = useTranslation('vt');
  const [text, setText] = useState('');
  const commit = () => {
    const value = text.trim();
    if (value && !values.includes(value)) onChange([...values, value]);
    setText('');
  };
  return (
    <div className="flex min-h-9 flex-wrap items-center gap-1.5 rounded-control border border-border px-2 py-1 focus-within:border-brand focus-within:ring-1 focus-within:ring-brand">
      {values.map(value => (
        <span key={value} className="flex h-6 max-w-full items-center rounded-full bg-secondary pl-2.5 text-caption">
          <span className="truncate">{value}</span>
          <IconButton
            label={`${t('account.remove')} ${value}`}
            className="size-6 [&_svg]:size-3"
            onClick={() => onChange(values.filter(other => other !== value))}
          >
            <X aria-hidden />
          </IconButton>
        </span>
      ))}
      <input
        id={id}
        value={text}
        placeholder={values.length ? undefined : placeholder}
        className="h-6 min-w-24 flex-1 bg-transparent px-1 text-body select-text placeholder:text-muted-foreground focus:outline-none"
        onChange={event => setText(event.target.value)}
        onBlur={commit}
        onKeyDown={event => {
          // An input method's Enter only picks the characters.
          if (event.nativeEvent.isComposing) return;
          if (event.key === 'Enter' || event.key === ',') {
            event.preventDefault();
            commit();
          }
          if (event.key === 'Backspace' && !text) onChange(values.slice(0, -1));
        }}
      />
    </div>
  );
}

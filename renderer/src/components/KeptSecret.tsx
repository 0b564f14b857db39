import { Undo2, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from './IconButton.tsx';

/** Undefined keeps the stored secret, "" takes it out, any other text takes its place. */
export type SecretChange = string | undefined;

interface KeptSecretProps {
  value: SecretChange;
  change: (value: SecretChange) => void;
  /** The stored secret goes on being used here. */
  isKept: boolean;
  /** What the field says while that is so, and otherwise. */
  keptText: string;
  placeholder?: string;
  children: (field: { value: string; placeholder: string; change: (text: string) => void }) => ReactNode;
}

/** A field for a secret that never comes back from where it is stored: it stays, is replaced, or is taken out. */
export function KeptSecret({ value, change, isKept, keptText, placeholder = '', children }: KeptSecretProps) {
  const { t } = useTranslation('common');
  const isTakenOut = value === '';
  const keptNow = isTakenOut ? t('secret.takenOut') : keptText;
  return (
    <div className="relative min-w-0">
      {children({
        value: value ?? '',
        placeholder: isKept ? keptNow : placeholder,
        change: text => change(text || undefined),
      })}
      {isKept && !value && (
        <IconButton
          label={t(isTakenOut ? 'secret.keep' : 'secret.takeOut')}
          className="absolute right-1 bottom-1 bg-card"
          onClick={() => change(isTakenOut ? undefined : '')}
        >
          {isTakenOut ? <Undo2 aria-hidden /> : <X aria-hidden />}
        </IconButton>
      )}
    </div>
  );
}

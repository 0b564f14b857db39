import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { Textarea } from '#page/components/Textarea.tsx';

export type OciPasteKind = 'config' | 'key';

interface OciPasteDialogProps {
  /** None: closed. */
  kind: OciPasteKind | null;
  disabled: boolean;
  /** Throws a code that `ociSetup` has a text for, which keeps the dialog open. */
  onImport: (kind: OciPasteKind, text: string) => void;
  onClose: () => void;
}

export function OciPasteDialog({ kind, onClose, ...props }: OciPasteDialogProps) {
  return (
    <Dialog open={kind !== null} onOpenChange={open => !open && onClose()}>
      {kind && (
        <DialogContent className="max-w-[620px]">
          <PasteForm kind={kind} onClose={onClose} {...props} />
        </DialogContent>
      )}
    </Dialog>
  );
}

function PasteForm({ kind, disabled, onImport, onClose }: OciPasteDialogProps & { kind: OciPasteKind }) {
  const { t } = useTranslation('account');
  const [text, setText] = useState('');
  const [error, setError] = useState('');
  const errorId = useId();
  const title = t(kind === 'config' ? 'ociSetup.pasteConfig' : 'ociSetup.pasteKey');

  const runImport = () => {
    try {
      onImport(kind, text);
    } catch (failure) {
      setError(t(`ociSetup.${(failure as Error).message}`));
    }
  };
  return (
    <>
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
        <DialogDescription>{t(kind === 'config' ? 'ociSetup.configHint' : 'ociSetup.keyHint')}</DialogDescription>
      </DialogHeader>
      <DialogBody>
        <Textarea
          // The dialog was opened for it.
          // oxlint-disable-next-line jsx-a11y/no-autofocus
          autoFocus
          aria-label={title}
          aria-invalid={error !== ''}
          aria-describedby={error ? errorId : undefined}
          rows={10}
          spellCheck={false}
          disabled={disabled}
          value={text}
          onChange={event => setText(event.target.value)}
          className="resize-y font-mono text-caption"
        />
        {error && (
          <FailureText id={errorId} className="mt-2">
            {error}
          </FailureText>
        )}
      </DialogBody>
      <DialogFooter className="justify-end">
        <Button variant="outline" onClick={onClose}>
          {t('ociSetup.cancel')}
        </Button>
        <Button disabled={disabled || !text.trim()} onClick={runImport}>
          {t('ociSetup.import')}
        </Button>
      </DialogFooter>
    </>
  );
}

import { useTranslation } from 'react-i18next';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { ConnectionSettingsFooter, ConnectionTestButton } from './ConnectionSettings.tsx';
import type { ConnectionEditor } from './useConnectionEditor.ts';

interface EditorFooterProps {
  editor: Pick<ConnectionEditor, 'busy' | 'result' | 'isSaved' | 'isChanged'>;
  /** Shown while there is nothing else to say. */
  hint: string;
  /** The draft is whole. */
  isComplete: boolean;
  onTest: () => void;
}

/** What a stored workspace's editor has to say, and what it can do: test the draft, or save it with its form. */
export function EditorFooter({ editor, hint, isComplete, onTest }: EditorFooterProps) {
  const { t } = useTranslation('common');
  const { busy, result, isSaved, isChanged } = editor;
  const saved = isSaved ? { text: t('proxy.saved'), success: true } : null;
  const { text, success } = result ?? saved ?? { text: hint };
  const isReady = isComplete && !busy;
  return (
    <ConnectionSettingsFooter message={text} success={success}>
      <ConnectionTestButton disabled={!isReady} working={busy === 'test'} onClick={onTest}>
        {t('proxy.test')}
      </ConnectionTestButton>
      <WorkButton type="submit" variant="emphasis" disabled={!isReady || !isChanged} working={busy === 'save'}>
        {t('action.save')}
      </WorkButton>
    </ConnectionSettingsFooter>
  );
}

import { FolderOpen, ScrollText } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';
import { Button } from '#page/components/Button.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';

const KINDS = ['app', 'engine'] as const;

/** Where the local workspace keeps its logs. */
export function LocalWorkspaceLogs() {
  const { t } = useTranslation('common');
  const { data: paths, error } = useAsyncData(() => window.qan.diagnostics.logPaths(), []);
  const [opening, setOpening] = useState(false);
  const [failure, setFailure] = useState('');

  const open = async (kind: (typeof KINDS)[number]) => {
    setOpening(true);
    setFailure('');
    try {
      await window.qan.diagnostics.openLogs(kind);
    } catch (reason) {
      setFailure(errorMessage(reason) ?? '');
    }
    setOpening(false);
  };
  const problem = failure || error;
  return (
    <section className="rounded-card border border-border bg-card">
      <h2 className="flex h-10 items-center gap-2 border-b border-rule px-4 font-semibold">
        <ScrollText aria-hidden className="size-4 text-muted-foreground" />
        {t('settings:about.logs')}
      </h2>
      <ul className="divide-y divide-rule px-4">
        {KINDS.map(kind => (
          <li key={kind} className="flex flex-wrap items-center gap-x-3 gap-y-2 py-3">
            <div className="min-w-40 flex-1">
              <div>{t(`workspace.${kind}Logs`)}</div>
              <div className="font-mono text-[11px] leading-4 break-all text-muted-foreground select-text">
                {paths?.[kind] ?? '—'}
              </div>
            </div>
            <Button variant="outline" size="sm" disabled={opening || !paths} onClick={() => void open(kind)}>
              <FolderOpen aria-hidden />
              {t('settings:about.openLogs')}
            </Button>
          </li>
        ))}
      </ul>
      {problem && (
        <FailureText className="border-t border-rule px-4 py-2.5">
          {t('settings:about.actionFailed', { error: problem })}
        </FailureText>
      )}
    </section>
  );
}

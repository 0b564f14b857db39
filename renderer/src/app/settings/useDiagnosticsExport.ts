import { useTranslation } from 'react-i18next';
import { useToast } from '#page/components/useToast.tsx';
import { useEngineVersion } from './useEngineVersion.ts';

const READING_TIME = 6000;

/** Saves the diagnostics package where the user wants it, and says where. Rejects when that fails. */
export function useDiagnosticsExport(): () => Promise<void> {
  const { t } = useTranslation('common');
  const toast = useToast();
  const engineVersion = useEngineVersion();
  return async () => {
    const saved = await window.qan.diagnostics.export(engineVersion === '—' ? '' : engineVersion);
    if (saved.ok) toast.success(t('help.exportDone', { path: saved.path }), READING_TIME);
    else if (!saved.canceled) throw new Error(saved.error);
  };
}

import { useTranslation } from 'react-i18next';
import { useSave } from '#page/components/useSave.ts';
import { changeDefaults } from './changeDefaults.ts';

/** Gives a conversation another model; with none open the next ones take engine and model. */
export function usePickModel(sessionId: string | null, onChanged: () => void) {
  const { t } = useTranslation('common');
  const pick = (engine: string, model: string): Promise<unknown> =>
    sessionId ? window.qan.agent.sessions.setModel(sessionId, model) : changeDefaults({ engine, model });
  const { save } = useSave(pick, { failed: t('state.error') });
  return async (engine: string, model: string) => {
    if (await save(engine, model)) onChanged();
  };
}

/*
 * Shows a labelled switch for AI and, when loading or saving has failed, an error panel with a
 * retry. The switch's value comes from useAiEnabled and a change goes out through useSave. A
 * failed save is held in local state beside the hook's own error, and either one brings up the
 * panel.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAiEnabled } from '#page/app/context/useAiEnabled.ts';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { useSave } from '#page/components/useSave.ts';
import { FieldHint } from './FieldHint.tsx';

/** The one switch of all AI features. */
export function AiAvailabilitySetting() {
  const { t } = useTranslation('agent');
  const { enabled, ready, error, update, refresh } = useAiEnabled();
  const [failure, setFailure] = useState<unknown>(null);
  const { save, saving } = useSave(update, {
    failed: reason => {
      setFailure(reason);
      return null;
    },
  });
  const title = t('availability.title');
  // A failed save is shown in preference to a load error.
  const shown = failure ?? error;
  return (
    <>
      <div className="flex items-center gap-2">
        <Switch
          id="agent-ai-enabled"
          size="sm"
          aria-label={title}
          checked={enabled}
          disabled={!ready || saving || Boolean(error)}
          onCheckedChange={next => {
            setFailure(null);
            void save(next);
          }}
        />
        <label htmlFor="agent-ai-enabled" className="font-medium">
          {title}
        </label>
        <FieldHint label={title} hint={t('availability.hint')} />
      </div>
      {Boolean(shown) && (
        <QueryErrorState
          error={shown}
          className="order-last min-h-0 basis-full py-4"
          onRetry={async () => {
            // The save failure is cleared after the refresh succeeds. If refresh rejects, that
            // line is not reached and the panel stays.
            await refresh();
            setFailure(null);
          }}
        />
      )}
    </>
  );
}

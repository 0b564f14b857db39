/*
 * Shows a centred notice that AI is off, with a button that opens the agent settings as a tab in
 * the pane group that has the focus.
 */
import { BotOff } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { usePanes } from '#page/app/context/PanesContext.tsx';
import { Button } from '#page/components/Button.tsx';

/** Stands in place of a conversation while AI is switched off. */
export function AiDisabledState() {
  const { t } = useTranslation('agent');
  const { openTab, focusedGroupId } = usePanes();
  // An `output` element has the implicit role `status`, so a screen reader can announce the
  // notice.
  return (
    <output className="m-auto flex min-h-48 flex-col items-center justify-center gap-2 p-4 text-center">
      <BotOff aria-hidden className="size-8 text-muted-foreground" />
      <h2 className="font-semibold">{`AI · ${t('availability.off')}`}</h2>
      <p className="text-muted-foreground">{t('availability.offHint')}</p>
      <Button size="sm" variant="outline" onClick={() => openTab(focusedGroupId, '/agent-settings', { atEnd: true })}>
        {t('availability.settings')}
      </Button>
    </output>
  );
}

/*
 * Draws a button with an icon and no text, so the translated label serves both as its tooltip and
 * as its accessible name.
 */
import { Sparkles } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';

/** Has the agent analyse the brief on show. */
export function AnalyzeWithTesvoButton({ onClick, disabled }: { onClick: () => void; disabled: boolean }) {
  const { t } = useTranslation('bills');
  const label = t('billOverview.generateAi');
  return (
    <Button variant="outline" size="icon" title={label} aria-label={label} disabled={disabled} onClick={onClick}>
      <Sparkles aria-hidden className="text-brand" />
    </Button>
  );
}

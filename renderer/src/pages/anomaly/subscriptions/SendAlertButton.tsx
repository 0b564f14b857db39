import { Send } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ApiEnvelope } from '#page/api/apiRequest.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { useSave } from '#page/components/useSave.ts';
import { requireDone } from './requireDone.ts';

interface SendAlertButtonProps {
  send: () => Promise<ApiEnvelope>;
  /** Names itself by its tooltip. */
  iconOnly?: boolean;
}

/** Sends a subscription's alert at once. */
export function SendAlertButton({ send, iconOnly = false, ...trigger }: SendAlertButtonProps) {
  const { t } = useTranslation('bills');
  const { save, saving } = useSave(async () => requireDone(await send()), {
    saved: t('anomaly.sendSuccess'),
    failed: t('anomaly.sendFailed'),
  });
  const label = t('anomaly.sendMsg');
  return (
    <Button
      {...trigger}
      data-press-once=""
      variant="ghost"
      size={iconOnly ? 'icon' : 'sm'}
      className={cn(iconOnly && 'size-8')}
      aria-label={iconOnly ? label : undefined}
      disabled={saving}
      onClick={() => void save()}
    >
      <Send aria-hidden className={cn(saving && 'motion-safe:animate-pulse')} />
      {!iconOnly && label}
    </Button>
  );
}

import { useTranslation } from 'react-i18next';
import { ParamNumberInput, ParamSection, ParamSlider, ParamSliderRow, ParamSwitch } from './paramControls.tsx';
import type { SubscriptionDraft } from './subscriptionDraft.ts';

interface SubscriptionFieldsProps {
  draft: SubscriptionDraft;
  currency?: string | undefined;
  onChange: (part: Partial<SubscriptionDraft>) => void;
}

export function SubscriptionFields({ draft, currency, onChange }: SubscriptionFieldsProps) {
  const { t } = useTranslation('bills');
  return (
    <>
      <ParamSection title={t('anomaly.commonParams')}>
        <ParamSlider
          title={t('anomaly.sensitivity')}
          description={t('anomaly.sensitivityDesc')}
          defaultValue={100}
          min={10}
          max={500}
          step={5}
          value={draft.trendSensitivity}
          onChange={trendSensitivity => onChange({ trendSensitivity })}
        />
        <ParamNumberInput
          currency={currency}
          title={t('table.max')}
          description={t('anomaly.maxDesc')}
          defaultValue={0}
          value={draft.max}
          onChange={max => onChange({ max })}
        />
        <ParamSwitch
          title={t('anomaly.allowNegative')}
          description={t('anomaly.allowNegativeDesc')}
          value={draft.allowNegative}
          onChange={allowNegative => onChange({ allowNegative })}
        />
      </ParamSection>
      <ParamSection title={t('anomaly.dangerParams')} danger>
        <ParamSliderRow
          title={t('anomaly.windowSize')}
          description={t('anomaly.windowDesc')}
          defaultValue={90}
          min={30}
          max={90}
          step={1}
          value={draft.windowSize}
          onChange={windowSize => onChange({ windowSize })}
        />
      </ParamSection>
    </>
  );
}

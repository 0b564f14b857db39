import { useTranslation } from 'react-i18next';
import type { OnDemandDraft } from './onDemandDraft.ts';
import { ParamNumberInput, ParamSection, ParamSlider } from './paramControls.tsx';

interface OnDemandFieldsProps {
  draft: OnDemandDraft;
  currency?: string | undefined;
  onChange: (part: Partial<OnDemandDraft>) => void;
}

export function OnDemandFields({ draft, currency, onChange }: OnDemandFieldsProps) {
  const { t } = useTranslation('bills');
  return (
    <>
      <ParamSection title={t('anomaly.commonParams')}>
        <ParamNumberInput
          currency={currency}
          title={t('anomaly.minIncreaseAmount')}
          description={t('anomaly.minIncreaseThresholdDesc')}
          defaultValue={30}
          value={draft.minIncreaseThreshold}
          onChange={minIncreaseThreshold => onChange({ minIncreaseThreshold })}
        />
      </ParamSection>
      <ParamSection title={t('anomaly.advancedParams')}>
        <ParamSlider
          title={t('anomaly.sensitivity')}
          description={t('anomaly.sensitivityDesc')}
          defaultValue={100}
          min={35}
          max={500}
          step={5}
          value={draft.sensitivity}
          onChange={sensitivity => onChange({ sensitivity })}
        />
        <ParamSlider
          title={t('anomaly.newNormalDays')}
          description={t('anomaly.newNormalDaysDesc')}
          defaultValue={7}
          min={2}
          max={30}
          step={1}
          value={draft.newNormalDays}
          onChange={newNormalDays => onChange({ newNormalDays })}
        />
      </ParamSection>
    </>
  );
}

import { useTranslation } from 'react-i18next';
import { ChoicePills } from '#page/components/ChoicePills.tsx';
import { SOURCE_MODES, type SourceMode } from './awsExports.ts';

const labels = {
  list: 'awsSource.sourceModeList',
  arn: 'awsSource.sourceModeArn',
  s3: 'awsSource.sourceModeS3',
} as const;

interface SourceModesProps {
  value: SourceMode;
  onChange: (mode: SourceMode) => void;
}

export function SourceModes({ value, onChange }: SourceModesProps) {
  const { t } = useTranslation('account');
  return (
    <ChoicePills
      ariaLabel={t('awsSource.sectionTitle')}
      value={value}
      onChange={onChange}
      options={SOURCE_MODES.map(mode => ({ value: mode, label: t(labels[mode]) }))}
    />
  );
}

/*
 * Lets the user switch a chart between payment and invoice; the ids are the metric's own values,
 * so a click passes one on without conversion.
 */
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { PressedButtons } from './PressedButtons.tsx';

interface KindToggleProps {
  value: Metric;
  onChange: (metric: Metric) => void;
}

/** Which of a bill's two amounts a chart shows. */
export function KindToggle(props: KindToggleProps) {
  const { t } = useTranslation('bills');
  const options = [
    { id: 'payment', content: t('charts.payment') },
    { id: 'invoice', content: t('charts.invoice') },
  ] as const;
  return <PressedButtons options={options} className="px-2.5" {...props} />;
}

import { useTranslation } from 'react-i18next';
import { writtenNumber } from '#common/typedNumber.ts';

/** A number as its field takes it. Copied into a spreadsheet it is the same number, whatever marks it stands in. */
export function WrittenNumber({ value }: { value: number }) {
  const { i18n } = useTranslation();
  return <data value={value}>{writtenNumber(value, i18n.language)}</data>;
}

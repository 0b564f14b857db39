import type { ComponentProps } from 'react';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { Field } from './Field.tsx';
import { RefreshStatus } from './RefreshStatus.tsx';

interface PickerFieldProps extends ComponentProps<typeof Field> {
  /** What the choices come from. */
  reads?: readonly Pick<AsyncData<unknown>, 'cause' | 'refresh'>[];
}

/** A picker with its name; choices that can't be read don't look like none. */
export function PickerField({ reads = [], hint, ...field }: PickerFieldProps) {
  const failed = reads.filter(({ cause }) => cause !== null);
  const retry = () => Promise.all(failed.map(({ refresh }) => refresh()));
  return <Field {...field} hint={failed[0] ? <RefreshStatus error={failed[0].cause} onRetry={retry} /> : hint} />;
}

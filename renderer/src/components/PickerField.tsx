import type { ReactNode } from 'react';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { Field } from '#page/components/Field.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';

interface PickerFieldProps {
  label: string;
  /** What the choices come from. */
  reads?: readonly Pick<AsyncData<unknown>, 'cause' | 'refresh'>[];
  children: ReactNode;
}

/** A picker with its name; choices that can't be read don't look like none. */
export function PickerField({ label, reads = [], children }: PickerFieldProps) {
  const failed = reads.filter(({ cause }) => cause !== null);
  const retry = () => Promise.all(failed.map(({ refresh }) => refresh()));
  return (
    <Field
      label={label}
      hint={failed[0] && <RefreshStatus refreshing={false} error={failed[0].cause} onRetry={retry} />}
    >
      {children}
    </Field>
  );
}

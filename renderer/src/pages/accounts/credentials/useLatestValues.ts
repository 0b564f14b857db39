import { useLayoutEffect, useRef } from 'react';
import type { CredentialValues } from './CredentialValues.ts';

/** Changes some of a form's values. A file may have been read meanwhile, so they are merged into what the form holds then. */
export function useLatestValues(values: CredentialValues, onChange: (next: CredentialValues) => void) {
  const latest = useRef(values);
  useLayoutEffect(() => {
    latest.current = values;
  });
  return {
    latest,
    merge: (changes: CredentialValues) => onChange({ ...latest.current, ...changes }),
  };
}

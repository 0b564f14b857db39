import type { CredField } from '#common/accountRecords.ts';

/** Whether a credential is a whole file's text, by its name. A secret stays on one masked line. */
export function isLongTextField({ name, type }: CredField): boolean {
  return type !== 'password' && /json|file|credential|cert|serviceaccount|privatekey/i.test(name);
}

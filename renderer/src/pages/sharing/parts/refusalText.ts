import type { TFunction } from 'i18next';
import { errorMessage } from '#page/api/errorMessage.ts';

/** Why a change of shares failed. The engine's commonest refusals are told in the user's language. */
export function refusalText(failure: unknown, t: TFunction<'sharing'>): string {
  const message = errorMessage(failure);
  if (message === 'User not found') return t('addErrUserNotFound');
  if (message === 'You cannot add yourself as a rbac user') return t('addErrSelf');
  return message || t('share.failed');
}

import { AccountService, type AwsExport } from '#page/api/AccountService.ts';
import { i18n } from '#page/config/i18n.ts';
import { type AwsSource, resolvedExport } from './awsExports.ts';

export interface AwsLogin {
  providerType: string;
  accessKey: string;
  secretKey: string;
  location: string;
}

/** The export of an ARN, as far as the typed keys can see it. */
export async function findExport({ providerType, ...login }: AwsLogin, arn: string): Promise<AwsExport> {
  const payload = { ...login, exportArn: arn.trim() };
  const action = { provider: providerType, action: 'RESOLVE_EXPORT', payload } as const;
  const answer = await AccountService.provActionAwsResolveExport(action);
  return resolvedExport(answer, i18n.t('account:awsSource.manualArnFailed'));
}

/** Whether an ARN was typed of which nobody knows yet what it names. */
export const isUnverified = ({ mode, arn, selected }: AwsSource) =>
  mode === 'arn' && arn.trim() !== '' && arn.trim() !== selected.arn;

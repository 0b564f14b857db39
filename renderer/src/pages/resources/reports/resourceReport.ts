import { DEFAULT_CRON_SPEC } from '#common/cron.ts';
import {
  emptyNfAccount,
  emptyNfDomain,
  type NfPayload,
  type ReportFields,
  type ReportSubscription,
} from '#page/api/notificationRecords.ts';

/** Tells these reports from those on bills. */
export const NF_TYPE = 'resource';

/** The accounts that a report names; none means all that have an inventory. */
export const accountIdsOf = (nf?: ReportSubscription): string[] =>
  (nf?.payload?.accounts ?? []).map(({ accountId }) => accountId);

function buildPayload(accountIds: readonly string[]): NfPayload {
  return {
    accounts: accountIds.map(accountId => ({ ...emptyNfAccount(), accountId, enabled: true })),
    account: emptyNfAccount(),
    domain: emptyNfDomain(),
    rbacAccessId: '',
    toCurrency: '',
  };
}

/** What the editor holds of a report. */
export const reportDraft = (nf?: ReportSubscription) => ({
  name: nf?.name ?? '',
  language: nf?.language ?? '',
  accountIds: accountIdsOf(nf),
  spec: nf?.spec || DEFAULT_CRON_SPEC,
});

export const draftFields = ({ name, language, accountIds, spec }: ReturnType<typeof reportDraft>): ReportFields => ({
  language,
  type: NF_TYPE,
  name: name.trim(),
  spec,
  payload: buildPayload(accountIds),
});

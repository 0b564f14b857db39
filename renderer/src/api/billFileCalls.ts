/*
 * Saves bills, usage and organisation files through the host's bridge and hands over raw bills and
 * untagged resources for it to process. Most calls describe a request, a dialog title and a file
 * name, and `download` turns that into one export call; the other two have bridge methods of their
 * own. None passes through `apiRequest`, so callers must look at the answer instead of waiting for
 * an `ApiError`.
 */
import { pathTo } from '#common/pathTo.ts';
import type { BillIncludes } from '#common/billRecords.ts';
import type { ShareNarrowing } from '#common/billRequests.ts';
import { i18n } from '../config/i18n.ts';
import { withQuery } from './engineCalls.ts';
import { rbacHeaders } from './rbacHeaders.ts';

interface Download {
  method: 'GET' | 'POST';
  path: string;
  body?: object;
  rbacAccessId?: string | undefined;
  /** Message key of the save dialog's title. */
  title: string;
  defaultFilename: string;
}

/**
 * Leaves out `body` and `headers` altogether when there are none, instead of passing them as
 * undefined. The title is translated at the time of the call, so it follows the language then in
 * use.
 */
function download({ method, path, body, rbacAccessId, title, defaultFilename }: Download) {
  const headers = rbacHeaders(rbacAccessId);
  return window.qan.bills.exportBillExcel({
    method,
    path,
    ...(body && { body }),
    ...(headers && { headers }),
    dialogTitle: i18n.t(title),
    defaultFilename,
  });
}

/** Files go through the host, which asks where to save them. The answer tells of failures; nothing is thrown. */
export const billFileCalls = {
  // Here the grant travels as a field of its own and not as headers; an empty one is left out.
  exportUntaggedResourceCsv: (
    accountId: string,
    body: { granularity: string; tagKey: string; timestamp: string; includes: BillIncludes },
    rbacAccessId?: string,
  ) => window.qan.bills.exportUntaggedCsv({ accountId, body, ...(rbacAccessId && { rbacAccessId }) }),
  uploadRawBill: (accountId: string) => window.qan.bills.uploadRawBill(accountId),
  // `userShareOnly` is sent only when true, but a given `teamShareOnly` object goes along as it
  // is, even if its `enabled` is false.
  downloadAllAccountsBillExcel: (month: string, toCurrency: string, scope?: ShareNarrowing) =>
    download({
      method: 'POST',
      path: '/v1/qan/prov/bill/excel',
      body: {
        month,
        toCurrency,
        ...(scope?.userShareOnly && { userShareOnly: true }),
        ...(scope?.teamShareOnly && { teamShareOnly: scope.teamShareOnly }),
      },
      title: 'bills:download.saveAllAccounts',
      defaultFilename: `all-accounts-bill-${month}.xlsx`,
    }),
  // `groupBy` comes after the grant, so a caller without a grant must still pass undefined or ""
  // in its place. An empty `groupBy` counts as none. The file name holds only the month: two
  // accounts' bills for 2024-01 are both offered as `account-bill-2024-01.xlsx`.
  downloadAccountBillExcel: (
    accountId: string,
    month: string,
    currency: string,
    rbacAccessId?: string,
    groupBy?: string,
  ) =>
    download({
      method: 'GET',
      path: withQuery(pathTo`/v1/qan/prov/account/${accountId}/bill/excel`, {
        month,
        currency,
        groupBy: groupBy || undefined,
      }),
      rbacAccessId,
      title: 'bills:download.saveAccount',
      defaultFilename: `account-bill-${month}.xlsx`,
    }),
  /** `serviceName`: "" for all services. */
  downloadAccountUsageExcel: (
    accountId: string,
    month: string,
    serviceName: string,
    currency: string,
    rbacAccessId?: string,
  ) =>
    download({
      method: 'GET',
      path: withQuery(pathTo`/v1/qan/prov/account/${accountId}/usage/excel`, {
        month,
        serviceName,
        currency,
      }),
      rbacAccessId,
      title: 'bills:download.saveUsage',
      defaultFilename: `account-usage-${month}.xlsx`,
    }),
  // With a grant the shared path is used, and `domainId` is then in neither the path nor the body;
  // the grant is the only thing that differs by organisation besides the ruleset. An empty grant
  // counts as none.
  downloadDomainBillExcel: (
    domainId: string,
    month: string,
    rulesetId: string,
    toCurrency: string,
    rbacAccessId?: string,
  ) =>
    download({
      method: 'POST',
      path: rbacAccessId ? '/v1/qan/shared/bill/excel' : pathTo`/v1/qan/domain/${domainId}/bill/excel`,
      body: { month, rulesetId, toCurrency },
      rbacAccessId,
      title: 'bills:download.saveDomainBill',
      defaultFilename: `domain-bill-${month}.xlsx`,
    }),
  // Unlike the bill of an organisation, the path names the domain with or without a grant, which
  // only adds headers.
  downloadRulesetYaml: (domainId: string, rulesetId: string, rbacAccessId?: string) =>
    download({
      method: 'GET',
      path: pathTo`/v1/qan/domain/${domainId}/ruleset/${rulesetId}/download`,
      rbacAccessId,
      title: 'bills:download.saveRuleset',
      defaultFilename: `ruleset-${rulesetId}.yaml`,
    }),
  downloadOrgYaml: (domainId: string, rbacAccessId?: string) =>
    download({
      method: 'GET',
      path: pathTo`/v1/qan/domain/${domainId}/download`,
      rbacAccessId,
      title: 'bills:download.saveOrg',
      defaultFilename: `org-${domainId}.yaml`,
    }),
};

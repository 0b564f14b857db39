import { accountBills } from './families/accountBills.ts';
import { accounts } from './families/accounts.ts';
import { alerts } from './families/alerts.ts';
import { allocation } from './families/allocation.ts';
import { allBills } from './families/allBills.ts';
import { anomalies } from './families/anomalies.ts';
import { budgets } from './families/budgets.ts';
import { billExports } from './families/billExports.ts';
import { billOverrides } from './families/billOverrides.ts';
import { browserSignIn } from './families/browserSignIn.ts';
import { cloudStatus } from './families/cloudStatus.ts';
import { clusters } from './families/clusters.ts';
import { costFlow } from './families/costFlow.ts';
import { costSources } from './families/costSources.ts';
import { dashboards } from './families/dashboards.ts';
import { discounts } from './families/discounts.ts';
import { exchange } from './families/exchange.ts';
import { files } from './families/files.ts';
import { importedBills } from './families/importedBills.ts';
import { inventory } from './families/inventory.ts';
import { jobs } from './families/jobs.ts';
import { notifications } from './families/notifications.ts';
import { offer } from './families/offer.ts';
import { organisationAnomalyRoutes } from './families/organisationAnomalies.ts';
import { organisationBills } from './families/organisationBills.ts';
import { organisations } from './families/organisations.ts';
import { resellers } from './families/resellers.ts';
import { resources } from './families/resources.ts';
import { session } from './families/session.ts';
import { sharing } from './families/sharing.ts';
import { syncSettings } from './families/syncSettings.ts';
import { usage } from './families/usage.ts';
import { virtualTags } from './families/virtualTags.ts';
import { virtualTagGroups } from './families/virtualTagGroups.ts';
import type { Route } from './router.ts';

/** Every family of calls: a file in families/ and its line here. */
export const families: Route[] = [
  ...session,
  ...browserSignIn,
  ...accounts,
  ...costSources,
  ...clusters,
  ...accountBills,
  ...syncSettings,
  ...discounts,
  ...billOverrides,
  ...importedBills,
  ...resellers,
  ...allBills,
  ...usage,
  ...resources,
  ...inventory,
  ...costFlow,
  ...anomalies,
  ...alerts,
  ...sharing,
  ...organisations,
  ...allocation,
  ...organisationBills,
  ...organisationAnomalyRoutes,
  ...virtualTags,
  ...virtualTagGroups,
  ...exchange,
  ...offer,
  ...jobs,
  ...notifications,
  ...budgets,
  ...dashboards,
  ...files,
  ...billExports,
  ...cloudStatus,
];

import { accountBills } from './routes/accountBills.ts';
import { accounts } from './routes/accounts.ts';
import { alerts } from './routes/alerts.ts';
import { allocation } from './routes/allocation.ts';
import { allBills } from './routes/allBills.ts';
import { anomalies } from './routes/anomalies.ts';
import { budgets } from './routes/budgets.ts';
import { billExports } from './routes/billExports.ts';
import { billOverrides } from './routes/billOverrides.ts';
import { browserSignIn } from './routes/browserSignIn.ts';
import { cloudStatus } from './routes/cloudStatus.ts';
import { clusters } from './routes/clusters.ts';
import { costFlow } from './routes/costFlow.ts';
import { costSources } from './routes/costSources.ts';
import { dashboards } from './routes/dashboards.ts';
import { discounts } from './routes/discounts.ts';
import { exchange } from './routes/exchange.ts';
import { files } from './routes/files.ts';
import { importedBills } from './routes/importedBills.ts';
import { inventory } from './routes/inventory.ts';
import { jobs } from './routes/jobs.ts';
import { notifications } from './routes/notifications.ts';
import { offer } from './routes/offer.ts';
import { organisationAnomalyRoutes } from './routes/organisationAnomalies.ts';
import { organisationBills } from './routes/organisationBills.ts';
import { organisations } from './routes/organisations.ts';
import { resellers } from './routes/resellers.ts';
import { resources } from './routes/resources.ts';
import { session } from './routes/session.ts';
import { sharing } from './routes/sharing.ts';
import { syncSettings } from './routes/syncSettings.ts';
import { usage } from './routes/usage.ts';
import { virtualTags } from './routes/virtualTags.ts';
import { virtualTagGroups } from './routes/virtualTagGroups.ts';
import type { Route } from './router.ts';

/** Every family of calls: a file in routes/ and its line here. */
export const routes: Route[] = [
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

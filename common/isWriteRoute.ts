const ID = '[^/]+';
const ACCOUNT = `prov/account/(?!permissions$)${ID}`;
const DOMAIN = `domain/${ID}`;
const RULESET = `${DOMAIN}/ruleset/${ID}`;
const SWITCH = '(?:un)?lock';

/** The engine's calls that write although they are POST requests, as most of its questions are. */
const ROUTES = [
  `${ACCOUNT}(?:/${SWITCH}|/raw|/billApi)?`,
  `${ACCOUNT}/reseller(?:/${ID}/(?:en|dis)able)?`,
  `${ACCOUNT}/discount(?:/${ID}/(?:en|dis)able)?`,
  `${ACCOUNT}/bill/(?:${SWITCH}|override|skip|anomaly/params/${ID})`,
  `${ACCOUNT}/bills/(?:clear|purge|anomaly/notify)`,
  `${ACCOUNT}/bills/anomaly/subscription(?:/${ID}(?:/notify)?)?`,
  `${DOMAIN}(?:/unit|/mount|/mount/update|/unmount)?`,
  `${DOMAIN}/bill/anomaly/params/${ID}`,
  `${DOMAIN}/bills/anomaly/(?:notify|subscription/${ID}(?:/notify)?)`,
  `${DOMAIN}/ruleset/resource/mapping/(?:set|delete)`,
  `${RULESET}/(?:mapping|mapping/copy|combos/set|account/bind|account/mode)`,
  `${RULESET}/months/(?:exception|exception/delete|lock)`,
  `vt(?:/key/${ID}(?:/value(?:/${ID})?)?)?`,
  `vt/account/${ID}/key/${ID}/mode`,
  'vt/mapping/groups/(?:update|restart|materialize)',
  'exchange/override',
  'dashboards',
  `budgets(?:/${ID}/alert-rules)?`,
  'job/(?:sync-bills|sync-resources|sync-all|export-bills)',
  `job/${ID}/(?:cancel|retry)`,
  `export/bill/${ID}`,
  `notification/webhook/${ID}(?:/.+)?`,
];
const WRITE_ROUTE = new RegExp(`^/v1/qan/(?:${ROUTES.join('|')})/?$`);

/**
 * Whether a POST request to this path changes the engine's data. The page's services say so with each call; this is for
 * callers that only know the path.
 */
export const isWriteRoute = (path: string): boolean =>
  WRITE_ROUTE.test(decodeURIComponent(new URL(path, 'http://engine').pathname));

/*
 * Answers where an account's cost data comes from: its AWS exports and the Prometheus endpoints of
 * its Kubernetes clusters. For AWS, exportsOf builds the list from fixed samples and marks the one
 * in use, and answer returns the whole list or a single export. For clusters, the sample clusters
 * of the account are joined with the endpoints stored in its settings, which storedSources reads.
 * The connection checks judge the submitted text and the stored token; they don't contact the
 * endpoint.
 */
import { z } from 'zod';
import { ownAccount } from '../access.ts';
import { nodesOf } from '../bills/clusterCosts.ts';
import type { AccountRecord } from '../records.ts';
import { EngineError, invalid, route, type Route } from '../router.ts';
import { sampleClusters } from '../sample/clusters.ts';

/**
 * A missing field becomes an empty text, so later checks need only test for emptiness.
 */
const text = z.string().default('');
const awsAction = z.object({
  provider: z.literal('AWS'),
  action: z.enum(['LIST_EXPORTS', 'RESOLVE_EXPORT']),
  payload: z.object({ accessKey: text, secretKey: text, location: text, exportArn: text }),
});
const source = z.object({ endpoint: z.string(), token: text });
const promTest = source.extend({ clusterId: z.string() });

/** Where the provider of an account keeps what its costs are made of. */
export const costSources: Route[] = [
  route('POST', '/v1/qan/prov/action', { body: awsAction }, ({ body: { action, payload } }) => {
    // Only this route demands keys. The route for an existing account takes the same body but
    // doesn't look at them.
    if (!payload.accessKey || !payload.secretKey) throw invalid('The credentials are incomplete');
    // Keys that contain "wrong" in any letter case lead to the refusal, which lets a failed login
    // be shown on demand.
    if (/wrong/i.test(payload.accessKey + payload.secretKey)) {
      throw new EngineError('InvalidClientTokenId: the security token included in the request is invalid', {
        status: 400,
      });
    }
    // No account exists yet at this point, so null leaves every export unselected.
    return { data: answer(action, payload.exportArn, exportsOf(null)) };
  }),

  route('POST', '/v1/qan/prov/account/:accountId/action', { body: awsAction }, async call => {
    const { data } = await ownAccount(call, call.params.accountId);
    const { action, payload } = call.body;
    return { data: answer(action, payload.exportArn, exportsOf(data)) };
  }),

  route('POST', '/v1/qan/prov/account/:accountId/k8s/detect', {}, async call => {
    const account = await ownAccount(call, call.params.accountId);
    const stored = storedSources(account.data);
    const clusters = sampleClusters.filter(({ accountId, deleted }) => accountId === account.id && !deleted);
    return {
      checkedAt: new Date().toISOString(),
      clusters: clusters.map(cluster => {
        const { id: clusterId, name, type: clusterType, region, monitoring } = cluster;
        const manual = stored[clusterId];
        // An endpoint entered by hand wins over the cluster's own monitoring address. Only the
        // presence of a token is reported, not the token itself. With neither endpoint, the empty
        // source comes with an error text.
        const prom = manual
          ? { source: 'manual', endpoint: manual.endpoint, hasToken: manual.token !== '' }
          : monitoring
            ? { source: 'auto', endpoint: monitoring, hasToken: false }
            : { source: '', endpoint: '', hasToken: false, error: 'No ARMS Prometheus instance watches this cluster' };
        return { clusterId, name, clusterType, size: nodesOf(cluster), region, prom };
      }),
    };
  }),

  route('POST', '/v1/qan/prov/account/:accountId/k8s/prom/test', { body: promTest }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    const { clusterId, endpoint, token } = call.body;
    // Undefined when nothing is stored for this cluster, hence the optional access below.
    const stored = storedSources(account.data)[clusterId];
    // The parse check must come first, because the URL constructor throws on text it can't parse.
    // The protocol includes its colon, so "ftp:" fails here while "http:" and "https:" pass.
    if (!URL.canParse(endpoint) || !/^https?:$/.test(new URL(endpoint).protocol)) {
      return { ok: false, error: `${endpoint || 'An empty text'} is no http address` };
    }
    if (/wrong/i.test(endpoint)) return { ok: false, error: `No answer from ${new URL(endpoint).host}` };
    // The sample company's own server wants a token; a stored one goes with the question.
    if (clusterId === guardedCluster && !(token || stored?.token)) {
      return { ok: false, error: '401 Unauthorized: the endpoint asks for a token' };
    }
    return {
      ok: true,
      series: 1284,
      sample: [
        'container_cpu_usage_seconds_total',
        'container_memory_working_set_bytes',
        'kube_pod_info',
        'kube_node_labels',
      ],
    };
  }),
];

type Exported = { arn: string; name: string; exportType: string; dataTable: string };

const standard = (id: string, dataTable: string): Exported => ({
  arn: `arn:aws:bcm-data-exports:us-east-1:402288417305:export/${id}`,
  name: id,
  exportType: 'Standard data export',
  dataTable,
});

const costExplorer: Exported = {
  arn: 'AWS Cost Explorer',
  name: 'AWS Cost Explorer',
  exportType: 'AWS Cost Explorer',
  dataTable: 'AWS Cost Explorer API',
};

/**
 * The Cost Explorer entry must stay this same object, since exportsOf recognises it by identity to
 * leave its bucket fields empty.
 */
const sampleExports: Exported[] = [
  costExplorer,
  standard('larkfield-cur2-7d1c', 'CUR 2.0'),
  standard('larkfield-focus-2b90', 'FOCUS 1.2 with AWS columns'),
  {
    arn: 'arn:aws:cur:us-east-1:402288417305:definition/larkfield-monthly-report',
    name: 'larkfield-monthly-report',
    exportType: 'Legacy CUR export',
    dataTable: '',
  },
];

/** With the one marked that the account reads. */
function exportsOf(account: AccountRecord | null) {
  const { exportArn, reportName, sourceMode } = account?.ext ?? {};
  // The order decides: mode s3 selects nothing, then a stored ARN must match exactly. Without an
  // ARN, a report name matches only entries with an empty dataTable, here the legacy report. With
  // neither setting, Cost Explorer is the one in use.
  const inUse = ({ arn, name, dataTable }: Exported) => {
    if (sourceMode === 's3') return false;
    if (exportArn) return arn === exportArn;
    return reportName ? dataTable === '' && name === reportName : arn === costExplorer.arn;
  };
  return sampleExports.map(each => ({
    ...each,
    statusCode: 'HEALTHY',
    selected: account !== null && inUse(each),
    s3Bucket: each === costExplorer ? '' : 'larkfield-billing',
    s3Prefix: each === costExplorer ? '' : 'exports',
    s3Region: each === costExplorer ? '' : 'us-east-1',
  }));
}

function answer(action: string, exportArn: string, exports: ReturnType<typeof exportsOf>) {
  // Resolving an ARN that isn't in the list gives null, not an error.
  return action === 'LIST_EXPORTS' ? exports : (exports.find(({ arn }) => arn === exportArn) ?? null);
}

/** The one whose server the sample company runs itself. */
const guardedCluster = 'cb81f20c4a';

function storedSources({ ext }: AccountRecord): Record<string, z.infer<typeof source>> {
  // Absent settings and malformed ones both give an empty record. The record is parsed as a whole,
  // so one entry without an endpoint hides the others too.
  return z.record(z.string(), source).safeParse(ext?.['k8sProm']).data ?? {};
}

/*
 * Holds a made-up status feed: the clouds it covers, their incidents in two languages and a list
 * of service names with codes. Incidents are stored without dates, as days before today plus a
 * time of day and lengths in minutes, so the feed looks equally recent whenever it is read.
 * toldIncident turns one of them into absolute UTC times and picks a single language. The one
 * incident that still goes on has no day of its own; its start comes from the caller.
 */
import { addDays } from '../days.ts';

/** Texts in English and Chinese, the two languages in which the status feed exists. */
type Words = readonly [string, string];

/**
 * One message in the course of an incident.
 */
interface Told {
  /** After the start. */
  minutes: number;
  /**
   * Kept in both languages; toldIncident picks one.
   */
  text: Words;
}

/**
 * An incident relative to today. `daysAgo` and `at` belong together: with a day but no time, the
 * start can't be parsed and toldIncident throws when it formats it.
 */
export interface SampleIncident {
  /**
   * An id from SAMPLE_CLOUDS; it also finds the status page in PAGES and begins the incident's id.
   */
  cloud: string;
  severity: 'outage' | 'degraded' | 'info';
  title: Words;
  /** Whole days before today; absent for the one that goes on. */
  daysAgo?: number;
  /** UTC, HH:MM. */
  at?: string;
  /**
   * How long it lasted. It counts only together with `daysAgo`, and when left out there the end
   * equals the start.
   */
  minutes?: number;
  services: string[];
  regions: string[];
  /**
   * The lists below put the newest message first, and toldIncident keeps that order.
   */
  updates?: Told[];
}

/**
 * `history` is false only for huawei, which has no entry in SAMPLE_INCIDENTS either. `as const`
 * keeps the ids and groups as literal types.
 */
export const SAMPLE_CLOUDS = [
  { id: 'aws', name: 'AWS', group: 'global', ok: true, history: true, services: 0 },
  {
    id: 'azure',
    name: 'Azure',
    group: 'global',
    ok: true,
    history: true,
    services: 214,
  },
  {
    id: 'gcp',
    name: 'Google Cloud',
    group: 'global',
    ok: true,
    history: true,
    services: 153,
  },
  {
    id: 'alibaba',
    name: 'Alibaba Cloud',
    group: 'china',
    ok: true,
    history: true,
    services: 98,
  },
  {
    id: 'huawei',
    name: 'Huawei Cloud',
    group: 'china',
    ok: true,
    history: false,
    services: 0,
  },
  {
    id: 'tencent',
    name: 'Tencent Cloud',
    group: 'china',
    ok: false,
    history: true,
    services: 0,
  },
] as const;

/**
 * Keyed by cloud id. The record type promises a string for any key, so the compiler won't notice a
 * cloud without a page; its incidents would get an undefined url.
 */
const PAGES: Readonly<Record<string, string>> = {
  aws: 'https://health.aws.amazon.com/health/status',
  azure: 'https://azure.status.microsoft/en-us/status',
  gcp: 'https://status.cloud.google.com/',
  alibaba: 'https://status.alibabacloud.com/',
  tencent: 'https://status.tencentcloud.com/',
};

/**
 * Titles shared by the older incidents that `past` makes.
 */
const latency: Words = ['Higher latency than usual', '延迟高于平时'];
const errors: Words = ['Increased API error rates', 'API 错误率升高'];
const network: Words = ['Packet loss between zones', '可用区之间丢包'];
const creation: Words = ['New instances start slowly', '新实例启动缓慢'];
const maintenance: Words = ['Maintenance of the network', '网络维护'];
const metrics: Words = ['Metrics arrive late', '监控指标延迟到达'];

/**
 * Makes a finished incident with one service, one region and a start at 14:20 UTC. Its single
 * update has the same `minutes` as the incident, so the message that it is resolved falls exactly
 * on the end. Long ones run into the next day: 1500 minutes from 14:20 end at 15:20 a day later.
 */
const past = (
  cloud: string,
  daysAgo: number,
  severity: SampleIncident['severity'],
  title: Words,
  minutes: number,
  service: string,
  region: string,
): SampleIncident => ({
  cloud,
  daysAgo,
  severity,
  title,
  at: '14:20',
  minutes,
  services: [service],
  regions: [region],
  updates: [{ minutes, text: ['The issue has been resolved.', '问题已解决。'] }],
});

/**
 * Only the first entry lacks `daysAgo` and so goes on. The detailed ones follow from recent to
 * older, then the short ones grouped by cloud, so the whole list isn't sorted by date. Where a
 * caller numbers incidents by their position here, an entry put in the middle changes the ids of
 * those after it.
 */
export const SAMPLE_INCIDENTS: readonly SampleIncident[] = [
  {
    cloud: 'aws',
    severity: 'degraded',
    title: ['Increased error rates when functions are invoked', '函数调用错误率升高'],
    services: ['AWS Lambda', 'Amazon API Gateway', 'Amazon SQS'],
    regions: ['eu-central-1'],
    updates: [
      {
        minutes: 88,
        text: [
          'Error rates are falling. We expect full recovery within the hour.',
          '错误率正在下降，预计一小时内完全恢复。',
        ],
      },
      {
        minutes: 19,
        text: [
          'We are investigating increased error rates and latencies in the **EU-CENTRAL-1** Region.',
          '我们正在调查 **EU-CENTRAL-1** 区域错误率和延迟升高的问题。',
        ],
      },
    ],
  },
  {
    cloud: 'azure',
    daysAgo: 2,
    at: '04:37',
    minutes: 210,
    severity: 'outage',
    title: ['Virtual machines could not be reached after a cooling failure', '冷却故障后虚拟机无法访问'],
    services: [
      'Virtual Machines',
      'Managed Disks',
      'SQL Database',
      'App Service',
      'Azure Monitor',
      'Key Vault',
      'Event Hubs',
      'Azure Functions',
      'Service Bus',
    ],
    regions: ['West Europe'],
    updates: [
      {
        minutes: 210,
        text: [
          'All services are available again.\n\n| Service | Back since |\n| --- | --- |\n| Virtual Machines | 07:40 UTC |\n| SQL Database | 08:07 UTC |',
          '所有服务均已恢复。\n\n| 服务 | 恢复时间 |\n| --- | --- |\n| Virtual Machines | 07:40 UTC |\n| SQL Database | 08:07 UTC |',
        ],
      },
      {
        minutes: 25,
        text: [
          'A cooling unit failed in one data hall. Affected hosts were shut down to protect them.',
          '一个机房的冷却设备发生故障，受影响的主机已为保护硬件而关闭。',
        ],
      },
    ],
  },
  {
    cloud: 'gcp',
    daysAgo: 3,
    at: '18:00',
    minutes: 120,
    severity: 'info',
    title: ['Billing export to BigQuery arrives later than usual', '账单导出到 BigQuery 晚于平时'],
    services: ['Cloud Billing'],
    regions: ['Global'],
    updates: [
      { minutes: 120, text: ['Exports are complete again. No data was lost.', '导出已恢复完整，没有数据丢失。'] },
    ],
  },
  {
    cloud: 'alibaba',
    daysAgo: 4,
    at: '11:05',
    minutes: 48,
    severity: 'degraded',
    title: ['Slow answers of the console and the API', '控制台和 API 响应缓慢'],
    services: ['ECS', 'OSS'],
    regions: ['cn-shanghai'],
    updates: [
      { minutes: 48, text: ['Response times are back to normal.', '响应时间已恢复正常。'] },
      { minutes: 12, text: ['We are adding capacity.', '正在扩容。'] },
    ],
  },
  {
    cloud: 'gcp',
    daysAgo: 5,
    at: '07:20',
    minutes: 90,
    severity: 'degraded',
    title: ['Delayed messages', '消息延迟'],
    services: ['Pub/Sub', 'Dataflow'],
    regions: ['europe-west4', 'europe-west1'],
  },
  past('aws', 12, 'degraded', errors, 75, 'Amazon EC2', 'us-east-1'),
  past('aws', 31, 'info', maintenance, 240, 'AWS Direct Connect', 'eu-west-1'),
  past('aws', 48, 'outage', network, 130, 'Amazon VPC', 'us-east-1'),
  past('aws', 66, 'degraded', latency, 1500, 'Amazon S3', 'us-west-2'),
  past('aws', 85, 'info', metrics, 95, 'Amazon CloudWatch', 'ap-southeast-1'),
  past('aws', 97, 'degraded', creation, 60, 'Amazon RDS', 'eu-west-1'),
  past('azure', 19, 'info', maintenance, 180, 'ExpressRoute', 'North Europe'),
  past('azure', 37, 'degraded', errors, 110, 'Azure Storage', 'East US'),
  past('azure', 59, 'info', metrics, 1440, 'Azure Monitor', 'West Europe'),
  past('azure', 78, 'degraded', latency, 45, 'SQL Database', 'Southeast Asia'),
  past('azure', 93, 'info', maintenance, 120, 'Virtual Machines', 'Central US'),
  past('gcp', 23, 'info', metrics, 200, 'Cloud Monitoring', 'Global'),
  past('gcp', 44, 'degraded', creation, 85, 'Compute Engine', 'europe-west1'),
  past('gcp', 45, 'outage', network, 160, 'Cloud Load Balancing', 'europe-west1'),
  past('gcp', 52, 'info', maintenance, 300, 'Cloud Interconnect', 'us-central1'),
  past('gcp', 70, 'info', metrics, 65, 'Cloud Logging', 'Global'),
  past('gcp', 74, 'degraded', errors, 140, 'Cloud SQL', 'asia-east1'),
  past('gcp', 87, 'info', maintenance, 90, 'Cloud Storage', 'us-east4'),
  past('alibaba', 26, 'info', maintenance, 240, 'CDN', 'ap-southeast-1'),
  past('alibaba', 62, 'degraded', latency, 55, 'ApsaraDB RDS', 'cn-hangzhou'),
  past('tencent', 15, 'degraded', errors, 35, 'CVM', 'ap-guangzhou'),
  past('tencent', 40, 'info', maintenance, 120, 'CLB', 'ap-shanghai'),
];

/**
 * Words serves here as a pair of service name and code, not of English and Chinese, so picking by
 * language would return the code. The keys are account types such as AlibabaCloud, not the ids of
 * SAMPLE_CLOUDS.
 */
export const SAMPLE_SERVICES: Readonly<Record<string, readonly Words[]>> = {
  AlibabaCloud: [
    ['Elastic Compute Service', 'ecs'],
    ['Object Storage Service', 'oss'],
    ['ApsaraDB RDS', 'rds'],
    ['Server Load Balancer', 'slb'],
    ['CDN', 'cdn'],
    ['API Gateway', 'apigateway'],
    ['Container Service', 'ack'],
    ['Elastic IP Address', 'eip'],
    ['NAT Gateway', 'nat'],
    ['Log Service', 'sls'],
    ['MaxCompute', 'odps'],
    ['Short Message Service', 'sms'],
  ],
  HuaweiCloud: [
    ['Elastic Cloud Server', 'ecs'],
    ['Object Storage Service', 'obs'],
    ['Relational Database Service', 'rds'],
    ['Elastic Load Balance', 'elb'],
    ['Content Delivery Network', 'cdn'],
    ['Cloud Container Engine', 'cce'],
    ['Virtual Private Cloud', 'vpc'],
    ['Cloud Eye', 'ces'],
  ],
  TencentCloud: [
    ['Cloud Virtual Machine', 'cvm'],
    ['Cloud Object Storage', 'cos'],
    ['TencentDB for MySQL', 'cdb'],
    ['Cloud Load Balancer', 'clb'],
    ['Content Delivery Network', 'cdn'],
    ['Tencent Kubernetes Engine', 'tke'],
    ['Private Network', 'vpc'],
    ['Cloud Log Service', 'cls'],
  ],
};

const timeOf = (moment: number) => new Date(moment).toISOString();

/** The incident as the feed tells it. `since`: when the one that goes on began. */
export function toldIncident(incident: SampleIncident, index: number, today: string, since: number, chinese: boolean) {
  const word = (words: Words) => words[chinese ? 1 : 0];
  const { daysAgo, at, minutes = 0, cloud } = incident;
  // In milliseconds, like `since`. The Z makes the time UTC whatever the server's zone. The Azure
  // outage starts at 04:37 and lasts 210 minutes, so it ends at 08:07, the time that its last
  // message names for SQL Database; a change to one needs the other.
  const start = daysAgo === undefined ? since : Date.parse(`${addDays(today, -daysAgo)}T${at}:00Z`);
  // The number comes from the caller's index, so two incidents of one cloud stay apart only if
  // their indexes differ.
  const id = `${cloud}-${index + 1}`;
  // `end` is left out altogether while the incident goes on. Updates count from the same start, so
  // `since` has to lie at least 88 minutes back, or the newest message of the ongoing one would be
  // in the future.
  return {
    id,
    title: word(incident.title),
    severity: incident.severity,
    start: timeOf(start),
    ...(daysAgo !== undefined && { end: timeOf(start + minutes * 60_000) }),
    services: incident.services,
    regions: incident.regions,
    updates: incident.updates?.map(update => ({
      time: timeOf(start + update.minutes * 60_000),
      text: word(update.text),
    })),
    url: PAGES[cloud],
  };
}

// What each provider sells in the sample data: enough of its price list to make bills that read like real ones.
// Prices are in US dollars.

export type ChargeLine = {
  /**
   * Not unique by itself: the CDN and EIP services of Alibaba Cloud both have a line with the code
   * Traffic. It takes the service and this code together to tell a line.
   */
  code: string;
  name: string;
  /**
   * A label that no code here calculates with. Both price and perDay must be told in it, also when
   * it spans a month: 16 GB-Mo on each of 30 days makes 480 GB-Mo, as much as 480 GB kept for that
   * month, and costs 0.08 x 16 = 1.28 dollars a day.
   */
  unit: string;
  /** Of one unit. */
  price: number;
  /** Units that one resource of size 1 uses on a day. */
  perDay: number;
  /** How much a day's use strays from its course, 0 to 1. */
  noise: number;
};

/**
 * One thing that a provider sells, with the kind of resource it is billed for. Before noise, a day
 * of one resource of size 1 costs the sum of price times perDay over the lines: for Amazon EC2
 * that is 0.192 x 24 + 0.01 x 64 = 5.248 dollars.
 */
export type Service = {
  /** What the bills call it, and the provider's longer name for it. */
  code: string;
  name: string;
  /**
   * sampleFleets makes resource names from this by cutting everything up to the last colon or
   * underscore: ec2:instance and ecs_instance both give instance-{n}, while virtualmachines stays
   * whole. Services may share a code, as the two Vertex AI entries do with endpoint.
   */
  resourceTypeCode: string;
  resourceTypeName: string;
  /** Beginning of the provider's resource ids; after a "#" the provider numbers them, else the user names them. */
  idPrefix: string;
  /**
   * sampleFleets takes a service when at least one of its lines has a perDay above 1. Entries with
   * a perDay of exactly 1, such as a hosted zone or a domain, don't pass, so changing that number
   * can also change what a newly connected account contains.
   */
  lines: ChargeLine[];
};

/**
 * The short form in which the lists below are written. Price and perDay are both plain numbers
 * side by side, so the type checker doesn't notice when they are swapped: the price comes first.
 */
type Line = [code: string, name: string, unit: string, price: number, perDay: number, noise?: number];

/**
 * Turns the short form into a Service. The rest parameter lets a service have as many lines as it
 * needs, and they keep the order in which they are written.
 */
function service(
  names: string | [short: string, long: string],
  type: [code: string, name: string, idPrefix: string],
  ...lines: Line[]
): Service {
  // A single text serves as both code and name, as in the AWS list; a pair keeps them apart, as
  // with ECS and Elastic Compute Service.
  const [code, name] = typeof names === 'string' ? [names, names] : names;
  // The default noise steps in just where a line leaves it out. A written 0 stays 0, which keeps
  // steady charges such as EKS cluster hours from straying.
  return {
    code,
    name,
    resourceTypeCode: type[0],
    resourceTypeName: type[1],
    idPrefix: type[2],
    lines: lines.map(([lineCode, lineName, unit, price, perDay, noise = 0.04]) => ({
      code: lineCode,
      name: lineName,
      unit,
      price,
      perDay,
      noise,
    })),
  };
}

/**
 * The order counts: sampleFleets takes the first eight services that pass its filter, here Amazon
 * EC2 to Amazon OpenSearch, so an entry put among them pushes the last one out of newly connected
 * accounts. Position also sets how many resources there are, 4, 3, 2 and again from 4. The support
 * plan and the savings plan have a price and a perDay of 1, so that the size of the resource alone
 * sets the amount.
 */
const aws = [
  service(
    'Amazon EC2',
    ['ec2:instance', 'EC2 instance', 'i-0#'],
    ['BoxUsage:m6i.xlarge', 'm6i.xlarge instance hours', 'Hrs', 0.192, 24, 0.01],
    ['DataTransfer-Regional-Bytes', 'Data transfer between zones', 'GB', 0.01, 64, 0.2],
  ),
  service(
    'Amazon EBS',
    ['ec2:volume', 'EBS volume', 'vol-0#'],
    ['EBS:VolumeUsage.gp3', 'gp3 storage', 'GB-Mo', 0.08, 16, 0.01],
  ),
  service(
    'Amazon RDS',
    ['rds:db', 'RDS database', 'db-'],
    ['InstanceUsage:db.r6g.xlarge', 'db.r6g.xlarge instance hours', 'Hrs', 0.45, 24, 0.01],
    ['RDS:GP3-Storage', 'Database storage', 'GB-Mo', 0.115, 12, 0.01],
    ['RDS:ChargedBackupUsage', 'Backup storage', 'GB-Mo', 0.095, 5, 0.05],
  ),
  service(
    'Amazon S3',
    ['s3:bucket', 'S3 bucket', ''],
    ['TimedStorage-ByteHrs', 'Standard storage', 'GB-Mo', 0.023, 210, 0.01],
    ['Requests-Tier1', 'PUT, COPY, POST and LIST requests', '1,000 requests', 0.005, 320, 0.2],
  ),
  service(
    'Amazon CloudFront',
    ['cloudfront:distribution', 'Distribution', 'E#'],
    ['DataTransfer-Out-Bytes', 'Data transfer to the internet', 'GB', 0.085, 520, 0.18],
    ['Requests-HTTPS', 'HTTPS requests', '10,000 requests', 0.01, 900, 0.18],
  ),
  service(
    'Amazon EKS',
    ['eks:cluster', 'EKS cluster', 'eks-'],
    ['AmazonEKS-Hours:perCluster', 'Cluster hours', 'Hrs', 0.1, 24, 0],
  ),
  service(
    'Amazon ElastiCache',
    ['elasticache:cluster', 'Cache node', 'cache-'],
    ['NodeUsage:cache.r6g.large', 'cache.r6g.large node hours', 'Hrs', 0.206, 24, 0.01],
  ),
  service(
    'Amazon OpenSearch',
    ['es:domain', 'Search domain', 'search-'],
    ['ESInstance:r6g.large', 'r6g.large instance hours', 'Hrs', 0.167, 48, 0.01],
  ),
  service(
    'Amazon DynamoDB',
    ['dynamodb:table', 'Table', 'table/'],
    ['WriteRequestUnits', 'Write request units', 'million', 1.25, 6, 0.2],
    ['ReadRequestUnits', 'Read request units', 'million', 0.25, 22, 0.2],
  ),
  service(
    'AWS Lambda',
    ['lambda:function', 'Function', 'function:'],
    ['Lambda-GB-Second', 'Compute time', 'thousand GB-s', 0.0167, 140, 0.25],
  ),
  service(
    'Amazon VPC',
    ['ec2:natgateway', 'NAT gateway', 'nat-0#'],
    ['NatGateway-Hours', 'NAT gateway hours', 'Hrs', 0.045, 24, 0],
    ['NatGateway-Bytes', 'Data processed by NAT gateways', 'GB', 0.045, 190, 0.15],
  ),
  service(
    'Elastic Load Balancing',
    ['elb:loadbalancer', 'Load balancer', 'app/'],
    ['LCUUsage', 'Load balancer capacity units', 'LCU-Hrs', 0.008, 230, 0.12],
  ),
  service(
    'Amazon CloudWatch',
    ['logs:log-group', 'Log group', '/aws/'],
    ['DataProcessing-Bytes', 'Logs ingested', 'GB', 0.5, 9, 0.2],
  ),
  service('Amazon SQS', ['sqs:queue', 'Queue', ''], ['Requests-RBP', 'Requests', 'million', 0.4, 3.1, 0.2]),
  service(
    'Amazon SNS',
    ['sns:topic', 'Topic', ''],
    ['DeliveryAttempts-SMS', 'Text messages', 'messages', 0.06, 31, 0.3],
  ),
  service(
    'Amazon Kinesis',
    ['kinesis:stream', 'Stream', 'stream/'],
    ['Storage-ShardHour', 'Shard hours', 'Hrs', 0.015, 192, 0],
  ),
  service(
    'Amazon MSK',
    ['kafka:broker', 'Broker', 'broker-'],
    ['Kafka.m5.large', 'kafka.m5.large broker hours', 'Hrs', 0.21, 24, 0],
  ),
  service(
    'AWS WAF',
    ['wafv2:webacl', 'Web ACL', 'webacl/'],
    ['RequestV2-Tier1', 'Inspected requests', 'million', 0.6, 21, 0.15],
  ),
  service(
    'Amazon ECR',
    ['ecr:repository', 'Repository', 'repository/'],
    ['TimedStorage-ByteHrs-ECR', 'Image storage', 'GB-Mo', 0.1, 4, 0.02],
  ),
  service(
    'AWS Backup',
    ['backup:vault', 'Backup vault', 'vault/'],
    ['WarmStorage-ByteHrs', 'Warm backup storage', 'GB-Mo', 0.05, 64, 0.02],
  ),
  service('AWS Glue', ['glue:job', 'Job', 'job/'], ['ETL-DPU-Hour', 'Data processing units', 'DPU-Hr', 0.44, 18, 0.3]),
  service(
    'Amazon Route 53',
    ['route53:hostedzone', 'Hosted zone', 'Z0#'],
    ['HostedZone', 'Hosted zone', 'zones', 0.5, 1, 0],
  ),
  service('AWS KMS', ['kms:key', 'Encryption key', 'key/'], ['KMS-Keys', 'Customer managed key', 'keys', 1, 1, 0]),
  service(
    'AWS Secrets Manager',
    ['secretsmanager:secret', 'Secret', 'secret:'],
    ['AWSSecretsManager-Secrets', 'Stored secret', 'secrets', 0.4, 1, 0],
  ),
  service(
    'Amazon Registrar',
    ['route53:domain', 'Domain', ''],
    ['DomainRegistration', 'Domain registration', 'domains', 13, 1, 0],
  ),
  service('AWS Support', ['support:plan', 'Support plan', 'support-#'], ['Dollar', 'Support plan', 'months', 1, 1, 0]),
  service(
    'Savings Plans',
    ['savingsplans:savingsplan', 'Savings plan', 'sp-#'],
    ['ComputeSP:1yrNoUpfront', 'Compute Savings Plan, 1 year, no upfront', 'months', 1, 1, 0],
  ),
];

/**
 * Storage told in GB·h counts each gigabyte once an hour: the 4800 of a cloud disk are 200 GB over
 * 24 hours and cost 0.00015 x 4800 = 0.72 dollars a day, and the 12,000 of a database are 500 GB.
 */
const alibaba = [
  service(
    ['ECS', 'Elastic Compute Service'],
    ['ecs_instance', 'ECS instance', 'i-uf6#'],
    ['ecs.g7.xlarge', 'ecs.g7.xlarge compute', 'Hours', 0.126, 24, 0.01],
    ['DataDisk', 'Cloud disk', 'GB·h', 0.00015, 4800, 0.01],
  ),
  service(
    ['RDS', 'ApsaraDB RDS'],
    ['rds_instance', 'RDS instance', 'rm-uf6#'],
    ['mysql.n4.large', 'MySQL n4.large instance', 'Hours', 0.21, 24, 0.01],
    ['StorageSize', 'Storage', 'GB·h', 0.00017, 12_000, 0.01],
  ),
  service(
    ['OSS', 'Object Storage Service'],
    ['oss_bucket', 'OSS bucket', ''],
    ['Storage', 'Standard storage', 'GB', 0.0006, 3100, 0.01],
    ['NetworkOut', 'Outbound traffic', 'GB', 0.07, 41, 0.25],
  ),
  service(
    ['CDN', 'Alibaba Cloud CDN'],
    ['cdn_domain', 'CDN domain', ''],
    ['Traffic', 'Traffic', 'GB', 0.033, 780, 0.2],
  ),
  service(
    ['SLB', 'Server Load Balancer'],
    ['slb_instance', 'Load balancer', 'lb-uf6#'],
    ['LCU', 'Load balancer capacity units', 'LCU', 0.007, 160, 0.1],
  ),
  service(
    ['Redis', 'Tair (Redis)'],
    ['redis_instance', 'Redis instance', 'r-uf6#'],
    ['redis.master.mid', 'redis.master.mid instance', 'Hours', 0.11, 24, 0],
  ),
  service(
    ['ACK', 'Container Service for Kubernetes'],
    ['ack_cluster', 'ACK cluster', 'c#'],
    ['ClusterPro', 'Pro cluster management', 'Hours', 0.09, 24, 0],
  ),
  service(
    ['SLS', 'Log Service'],
    ['sls_project', 'Log project', ''],
    ['WriteFlow', 'Ingested logs', 'GB', 0.06, 74, 0.2],
  ),
  service(
    ['EIP', 'Elastic IP Address'],
    ['eip', 'Elastic IP', 'eip-uf6#'],
    ['Traffic', 'Traffic', 'GB', 0.12, 18, 0.3],
  ),
  service(['MNS', 'Message Service'], ['mns_queue', 'Queue', ''], ['API', 'API calls', 'million', 0.28, 4, 0.2]),
  service(
    ['SMS', 'Short Message Service'],
    ['sms_signature', 'Signature', 'SMS_'],
    ['DomesticSMS', 'Text messages', 'messages', 0.0063, 1900, 0.3],
  ),
  service(
    ['WAF', 'Web Application Firewall'],
    ['waf_instance', 'WAF instance', 'waf_'],
    ['SeCU', 'Security capacity units', 'SeCU', 0.01, 480, 0.1],
  ),
  service('Domains', ['domain', 'Domain', ''], ['Renewal', 'Domain renewal', 'domains', 11, 1, 0]),
];

/**
 * A managed disk is priced by the month, so its perDay is about a thirtieth: 73.2 x 0.033 comes to
 * some 2.42 dollars a day, or 72.5 in 30 days. Being below 1, it is also what sampleFleets leaves
 * out, and the other eight services just fill its limit of eight.
 */
const azure = [
  service(
    ['Microsoft.Compute/virtualMachines', 'Virtual Machines'],
    ['virtualmachines', 'Virtual machine', 'vm-'],
    ['D4s v5', 'D4s v5', '1 Hour', 0.192, 24, 0.01],
    ['Windows Server', 'Windows Server licence', '1 Hour', 0.046, 24, 0.01],
  ),
  service(
    ['Microsoft.Compute/disks', 'Managed Disks'],
    ['disks', 'Managed disk', 'disk-'],
    ['P20 LRS', 'P20 LRS disk', '1/Month', 73.2, 0.033, 0],
  ),
  service(
    ['Microsoft.Sql/servers', 'SQL Database'],
    ['sqldatabases', 'SQL database', 'sql-'],
    ['vCore', 'General purpose vCore', '1 Hour', 0.2521, 48, 0.01],
    ['Data Stored', 'Data stored', '1 GB/Month', 0.115, 9, 0.01],
  ),
  service(
    ['Microsoft.Storage/storageAccounts', 'Storage'],
    ['storageaccounts', 'Storage account', 'st'],
    ['Hot LRS Data Stored', 'Hot LRS data stored', '1 GB/Month', 0.0184, 190, 0.02],
  ),
  service(
    ['Microsoft.Network/applicationGateways', 'Application Gateway'],
    ['applicationgateways', 'Application gateway', 'agw-'],
    ['Standard v2 Fixed Cost', 'Standard v2 fixed cost', '1 Hour', 0.246, 24, 0],
  ),
  service(
    ['Microsoft.Network/bandwidth', 'Bandwidth'],
    ['bandwidth', 'Bandwidth', 'net-'],
    ['Standard Data Transfer Out', 'Data transfer out', '1 GB', 0.087, 66, 0.2],
  ),
  service(
    ['Microsoft.KeyVault/vaults', 'Key Vault'],
    ['vaults', 'Key vault', 'kv-'],
    ['Operations', 'Operations', '10K', 0.03, 14, 0.2],
  ),
  service(
    ['Microsoft.OperationalInsights/workspaces', 'Log Analytics'],
    ['workspaces', 'Log workspace', 'log-'],
    ['Analytics Logs Data Ingestion', 'Data ingestion', '1 GB', 2.3, 2.1, 0.15],
  ),
  service(
    ['Microsoft.Web/serverFarms', 'App Service'],
    ['serverfarms', 'App Service plan', 'plan-'],
    ['P1v3 App', 'P1v3 app', '1 Hour', 0.169, 24, 0],
  ),
];

/**
 * Compute Engine bills cores and memory apart: 192 core hours are 8 cores over a day and 768
 * gibibyte hours are 32 GiB, together 6.07 + 3.23 = 9.29 dollars. Pub/Sub, with a perDay of 0.12,
 * doesn't pass the filter of sampleFleets. Vertex AI Models does, although its line for
 * gemini-2.5-pro output is below 1, because one line above 1 is enough.
 */
const google = [
  service(
    'Compute Engine',
    ['instance', 'VM instance', 'gce-'],
    ['N2 Instance Core', 'N2 instance core', 'hour', 0.0316, 192, 0.02],
    ['N2 Instance Ram', 'N2 instance memory', 'gibibyte hour', 0.0042, 768, 0.02],
  ),
  service(
    'BigQuery',
    ['dataset', 'Dataset', 'bq-'],
    ['Analysis', 'Analysis', 'tebibyte', 6.25, 3.2, 0.35],
    ['Active Logical Storage', 'Active logical storage', 'gibibyte month', 0.02, 260, 0.01],
  ),
  service(
    'Cloud Storage',
    ['bucket', 'Bucket', 'gs-'],
    ['Standard Storage', 'Standard storage', 'gibibyte month', 0.02, 330, 0.01],
  ),
  service(
    'Dataflow',
    ['job', 'Dataflow job', 'df-'],
    ['vCPU Time Batch', 'vCPU time (batch)', 'hour', 0.056, 110, 0.3],
  ),
  service(
    'Pub/Sub',
    ['topic', 'Topic', 'topic-'],
    ['Message Delivery Basic', 'Message delivery', 'tebibyte', 40, 0.12, 0.2],
  ),
  service(
    'Vertex AI',
    ['endpoint', 'Endpoint', 'vertex-'],
    ['Online Prediction', 'Online prediction', 'hour', 0.75, 24, 0.05],
  ),
  service(
    'Vertex AI Models',
    ['endpoint', 'Endpoint', 'model-'],
    ['gemini-2.5-pro.input', 'gemini-2.5-pro, input tokens', 'million tokens', 1.25, 6, 0.3],
    ['gemini-2.5-pro.cached', 'gemini-2.5-pro, cached input tokens', 'million tokens', 0.31, 3, 0.3],
    ['gemini-2.5-pro.output', 'gemini-2.5-pro, output tokens', 'million tokens', 10, 0.7, 0.3],
    ['gemini-2.5-flash.input', 'gemini-2.5-flash, input tokens', 'million tokens', 0.3, 14, 0.3],
    ['gemini-2.5-flash.output', 'gemini-2.5-flash, output tokens', 'million tokens', 2.5, 1.8, 0.3],
  ),
  service(
    'Cloud Logging',
    ['sink', 'Log bucket', 'log-'],
    ['Log Storage cost', 'Log storage', 'gibibyte', 0.5, 7, 0.2],
  ),
];

/** The services that a smaller provider has in common with the others. */
function common(prefix: string): Service[] {
  // Built anew on each call, since the prefix goes into the resource ids. Service and line codes
  // are the same for every provider that lands here, so they don't tell such providers apart. One
  // server has 96 vCPU hours, which is 4 vCPUs over a day, and a disk of 2400 / 24 = 100 GB: 2.88
  // + 0.36 = 3.24 dollars a day.
  return [
    service(
      'Cloud Servers',
      ['server', 'Server', `${prefix}-vm-`],
      ['vcpu', 'vCPU hours', 'hour', 0.03, 96, 0.01],
      ['disk', 'System disk', 'GB·h', 0.00015, 2400, 0.01],
    ),
    service(
      'Object Storage',
      ['bucket', 'Bucket', `${prefix}-obj-`],
      ['capacity', 'Stored data', 'GB', 0.0007, 2600, 0.01],
    ),
    service(
      'Managed Databases',
      ['database', 'Database', `${prefix}-db-`],
      ['instance', 'Instance hours', 'hour', 0.16, 24, 0.01],
    ),
    service('Content Delivery', ['cdn', 'CDN domain', `${prefix}-cdn-`], ['traffic', 'Traffic', 'GB', 0.03, 310, 0.2]),
    service(
      'Load Balancers',
      ['loadbalancer', 'Load balancer', `${prefix}-lb-`],
      ['hours', 'Load balancer hours', 'hour', 0.025, 24, 0],
    ),
    service('Monitoring', ['monitor', 'Monitor', `${prefix}-mon-`], ['samples', 'Samples', 'million', 0.3, 3, 0.1]),
  ];
}

/**
 * Zone Plans has a perDay of 1 and so stays out of newly connected accounts, which get the other
 * four services.
 */
const cloudflare = [
  service('Workers', ['script', 'Worker', 'worker-'], ['requests', 'Requests', 'million', 0.3, 14, 0.2]),
  service('R2 Storage', ['bucket', 'Bucket', 'r2-'], ['storage', 'Stored data', 'GB-Mo', 0.015, 190, 0.01]),
  service('CDN', ['zone', 'Zone', 'zone-'], ['traffic', 'Traffic', 'GB', 0.01, 940, 0.2]),
  service('Load Balancing', ['pool', 'Pool', 'pool-'], ['queries', 'DNS queries', 'million', 0.5, 2.4, 0.1]),
  service('Zone Plans', ['zone', 'Zone', 'plan-'], ['business', 'Business plan', 'months', 200, 1, 0]),
];

/**
 * Tokens are counted in millions, and input, cached input and output are lines of their own
 * because their prices lie far apart. For the Responses API a day comes to 1.25 x 21 + 10 x 3.4 +
 * 0.125 x 60 = 67.75 dollars before noise, half of it for output, though that has the fewest
 * tokens.
 */
const openAi = [
  service(
    'Responses API',
    ['project', 'Project', 'proj_'],
    ['gpt-5.input', 'gpt-5, input tokens', 'million tokens', 1.25, 21, 0.25],
    ['gpt-5.output', 'gpt-5, output tokens', 'million tokens', 10, 3.4, 0.25],
    ['gpt-5.cached', 'gpt-5, cached input tokens', 'million tokens', 0.125, 60, 0.25],
  ),
  service(
    'Embeddings',
    ['project', 'Project', 'proj_emb_'],
    ['text-embedding-3-large', 'text-embedding-3-large tokens', 'million tokens', 0.13, 48, 0.3],
  ),
  service(
    'Model evaluations',
    ['project', 'Project', 'proj_eval_'],
    ['gpt-5-mini.input', 'gpt-5-mini, input tokens', 'million tokens', 0.25, 18, 0.4],
    ['gpt-5-mini.output', 'gpt-5-mini, output tokens', 'million tokens', 2, 2.6, 0.4],
    ['gpt-5-nano.input', 'gpt-5-nano, input tokens', 'million tokens', 0.05, 40, 0.4],
    ['gpt-5-nano.output', 'gpt-5-nano, output tokens', 'million tokens', 0.4, 5, 0.4],
    ['gpt-4.1.input', 'gpt-4.1, input tokens', 'million tokens', 2, 1.6, 0.4],
    ['gpt-4.1-mini.input', 'gpt-4.1-mini, input tokens', 'million tokens', 0.4, 3, 0.4],
    ['o3.output', 'o3, output tokens', 'million tokens', 8, 0.3, 0.4],
    ['o4-mini.output', 'o4-mini, output tokens', 'million tokens', 4.4, 0.5, 0.4],
    ['gpt-4o.input', 'gpt-4o, input tokens', 'million tokens', 2.5, 0.6, 0.4],
  ),
  service('Images', ['project', 'Project', 'proj_img_'], ['gpt-image-1', 'Generated images', 'images', 0.04, 130, 0.4]),
];

/**
 * Each line has a perDay of 1, so the filter in sampleFleets drops the whole list. An account of
 * type Custom therefore begins as empty as one of type CustomCloud, which returns there before
 * this list is read.
 */
const manual = [
  service('Co-location', ['rack', 'Rack', 'rack-'], ['rack', 'Rack space and power', 'months', 1450, 1, 0]),
  service('Connectivity', ['line', 'Line', 'line-'], ['line', '10 Gbit/s line', 'months', 620, 1, 0]),
  service('Software licences', ['licence', 'Licence', 'lic-'], ['seat', 'Design software seats', 'months', 890, 1, 0]),
];

/** The services of a provider type; providers without a list of their own share the common one. */
export function servicesOf(providerType: string): Service[] {
  // The match is exact, capitals included: aws in small letters would end up with the common list.
  // The named cases hand out the shared arrays themselves, so a caller that sorts or changes one
  // in place changes it for everybody; sampleFleets works on the new array that filter returns.
  switch (providerType) {
    case 'AWS':
    // Gets the very same array as AWS, so a change to that list shows in both.
    case 'ECloudValley':
      return aws;
    case 'AlibabaCloud':
      return alibaba;
    case 'Azure':
      return azure;
    case 'GCP':
    // Shares the Google list in the same way, with its codes and id prefixes.
    case 'MeshCloud':
      return google;
    case 'Cloudflare':
      return cloudflare;
    case 'OpenAI':
      return openAi;
    case 'Custom':
    case 'CustomCloud':
      return manual;
    default:
      // A type that no case names doesn't fail but gets the common services. Its first three
      // letters become the prefix: Tencent would give ten and ids that begin with ten-vm-. Two
      // types that begin with the same three letters would share their prefixes.
      return common(providerType.slice(0, 3).toLowerCase());
  }
}

/**
 * One table for the regions of all providers, so a code can have just one name whoever uses it. A
 * code that isn't listed gives undefined, and a new region in the sample data needs an entry here
 * to be found. The odd company doesn't depend on this table, as its items carry their own region
 * names.
 */
export const regions: Record<string, string> = {
  'eu-central-1': 'Europe (Frankfurt)',
  'eu-west-1': 'Europe (Ireland)',
  'us-east-1': 'US East (N. Virginia)',
  'ap-southeast-1': 'Asia Pacific (Singapore)',
  global: 'Global',
  'cn-shanghai': 'China East 2 (Shanghai)',
  'cn-hangzhou': 'China East 1 (Hangzhou)',
  'cn-shenzhen': 'China South 1 (Shenzhen)',
  westeurope: 'West Europe',
  northeurope: 'North Europe',
  'europe-west4': 'Netherlands (europe-west4)',
  'europe-west1': 'Belgium (europe-west1)',
  'ap-guangzhou': 'South China (Guangzhou)',
  'cn-north-4': 'CN North-Beijing4',
  'eu-frankfurt-1': 'Germany Central (Frankfurt)',
  'nl-ams': 'Amsterdam, NL',
  rotterdam: 'Rotterdam',
};

/** What the key of a bucket must be allowed to do: list it, and read and write its objects. */
const POLICIES = {
  AlibabaCloud: {
    Version: '1',
    Statement: [
      {
        Effect: 'Allow',
        Action: ['oss:ListObjects', 'oss:GetObject', 'oss:PutObject'],
        Resource: ['acs:oss:oss-<region>:*:<bucket>/*', 'acs:oss:oss-<region>:*:<bucket>'],
      },
    ],
  },
  TencentCloud: {
    version: '2.0',
    statement: [
      {
        effect: 'allow',
        action: ['cos:GetBucket', 'cos:GetObject', 'cos:PutObject'],
        resource: ['qcs::cos:<region>:uid/<uid>:<bucket>', 'qcs::cos:<region>:uid/<uid>:<bucket>/*'],
      },
    ],
  },
  HuaweiCloud: {
    Version: '1.1',
    Statement: [
      {
        Effect: 'Allow',
        Action: ['obs:object:GetObject', 'obs:object:PutObject', 'obs:bucket:ListBucket'],
        Resource: ['obs:*:*:bucket:<your bucket>', 'obs:*:*:object:<your bucket>/*'],
      },
    ],
  },
  Volcengine: {
    Statement: [
      {
        Effect: 'Allow',
        Action: ['tos:ListBucket', 'tos:PutObject', 'tos:GetObject'],
        Resource: ['trn:tos:{region}:*:{bucket}', 'trn:tos:{region}:*:{bucket}/*'],
      },
    ],
  },
  BaiduCloud: {
    id: 'policy_79fe250bfee64878876260825ccc9719',
    version: 'v2',
    accessControlList: [
      {
        service: 'bce:bos',
        region: '*',
        resource: ['<bucket>', '<bucket>/*'],
        effect: 'Allow',
        permission: ['LIST', 'GetObject', 'PutObject'],
      },
    ],
  },
  AWS: {
    Version: '2012-10-17',
    Statement: [
      {
        Sid: 'QanCloudBillExporter',
        Effect: 'Allow',
        Action: ['s3:PutObject', 's3:GetObject', 's3:ListBucket'],
        Resource: ['arn:aws:s3:::<bucket>/*', 'arn:aws:s3:::<bucket>'],
      },
    ],
  },
};

/** The type codes of the providers whose buckets bills can be exported into. */
export const EXPORT_PROVIDERS = Object.keys(POLICIES);

/** By type code, as the provider's console takes them. Bucket and region are still to be filled in. */
export const POLICY_BY_PROVIDER: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(POLICIES).map(([provider, policy]) => [provider, JSON.stringify(policy, null, 2)]),
);

/** A provider's policy for one bucket. What is empty stays to be filled in. */
export function bucketPolicy(provider: string, bucket: string, region: string): string | undefined {
  const fill = (text: string, placeholder: RegExp, value: string) =>
    // A function, since "$" means something in a replacement's text.
    value.trim() ? text.replace(placeholder, () => value.trim()) : text;
  const policy = POLICY_BY_PROVIDER[provider];
  return policy && fill(fill(policy, /<your bucket>|<bucket>|\{bucket\}/g, bucket), /<region>|\{region\}/g, region);
}

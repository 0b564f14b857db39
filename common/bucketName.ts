/** The bucket in what was typed: consoles also copy it as an address ("s3://billing/exports/") or as an ARN. */
export const bucketName = (typed: string): string =>
  typed
    .trim()
    .replace(/^(?:(?!http)\w+:\/\/|arn:[\w-]+:s3:::)/i, '')
    .replace(/\/.*$/s, '');

const placeOf = (typed: string) => typed.trim().replace(/^(?:(?!http)\w+:\/\/|arn:[\w-]+:s3:::)/i, '');

/** The bucket in what was typed: consoles also copy it as an address ("s3://billing/exports/") or as an ARN. */
export const bucketName = (typed: string): string => placeOf(typed).replace(/\/.*$/s, '');

/** Where in the bucket such an address leads, as the beginning of keys. */
export const bucketFolder = (typed: string): string =>
  placeOf(typed)
    .split('/')
    .slice(1)
    .map(folder => (folder && folder !== '*' ? `${folder}/` : ''))
    .join('');

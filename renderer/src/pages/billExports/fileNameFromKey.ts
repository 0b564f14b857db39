/** The last part of an object's key that isn't empty. */
export const fileNameFromKey = (key: string): string => key.split('/').findLast(Boolean) ?? 'bill-export-file';

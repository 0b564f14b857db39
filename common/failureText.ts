const DISK_FULL = 'The disk is full. Free some space and try again.';
/** How the system and the databases say that the disk is full. */
const SAYS_FULL = /\b(?:ENOSPC|EDQUOT)\b|No space left on device|not enough space on the disk|disk is full/i;

/** Why something failed, in words for the user. */
export function failureText(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error);
  return SAYS_FULL.test(text) ? DISK_FULL : text;
}

/**
 * The faint dash that cells show where a value is missing.
 */
const DASH = '—';

export const NoFact = () => <span className="text-muted-foreground/60">{DASH}</span>;

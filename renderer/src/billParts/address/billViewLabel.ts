import type { BillViewType } from './explorerPeriod.ts';

const KEYS = { smb: 'viewSmb', smbd: 'viewSmbd', sdb: 'viewSdb', history: 'viewHistory' };

/** The name of a view type. `t` looks up the namespace "bills". */
export function billViewLabel(t: (key: string) => string, viewType: BillViewType): string {
  return t(`toolbox.${KEYS[viewType] ?? KEYS.smb}`);
}

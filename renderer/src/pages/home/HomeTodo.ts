export interface HomeTodo {
  key: string;
  kind: 'allocation' | 'sync';
  title: string;
  /** Shown as a pill. */
  status?: string;
  desc: string;
  /** Provider type of the account concerned. */
  account?: string;
  accountName?: string;
  to: string;
  /** The question that the agent gets. */
  ask: string;
}

export type HomeTodoKind = HomeTodo['kind'];

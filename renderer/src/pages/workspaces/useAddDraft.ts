import { useState } from 'react';
import type { ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import type { ConnectionMessage } from './ConnectionSettings.tsx';

/** What the dialogs that add a workspace share: a draft that ends with the dialog, and one operation at a time. */
export function useAddDraft<Draft extends { proxy: WorkspaceProxy; secrets: ProxySecrets }>(
  empty: Draft,
  onClose: () => void,
) {
  const [draft, setDraft] = useState(empty);
  const [operation, setOperation] = useState<'test' | 'create' | null>(null);
  const [result, setResult] = useState<ConnectionMessage | null>(null);
  return {
    draft,
    operation,
    result,
    change: (part: Partial<Draft>) => {
      setDraft(now => ({ ...now, ...part }));
      setResult(null);
    },
    /** Another server than the one that a test has seen won't do any more. */
    pin: (hostFingerprint: string | undefined) => {
      if (hostFingerprint) setDraft(now => ({ ...now, proxy: { ...now.proxy, hostFingerprint } }));
    },
    run: async (next: 'test' | 'create', work: () => Promise<ConnectionMessage | null>) => {
      setOperation(next);
      setResult(null);
      setResult(await work());
      setOperation(null);
    },
    close: () => {
      setDraft(empty);
      setResult(null);
      onClose();
    },
  };
}

export type AddDraft = ReturnType<typeof useAddDraft>;

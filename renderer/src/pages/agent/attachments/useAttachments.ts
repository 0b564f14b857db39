import { useCallback, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useToast } from '#page/components/useToast.tsx';
import type { ChatAttachment } from './attachment.ts';
import { isAttachable } from './fileKinds.ts';
import { fileToAttachment } from './fileToAttachment.ts';

export interface Attachments {
  /** In the order in which they were added. */
  list: readonly ChatAttachment[];
  /** Takes what can be used of a batch, and names the rest. */
  add: (files: Iterable<File>) => void;
  remove: (id: string) => void;
  /** Empties the list, or puts back what couldn't be sent. */
  replace: (list: readonly ChatAttachment[]) => void;
  /** The list once every file that was added so far has been read: a question waits for its files. */
  settled: () => Promise<readonly ChatAttachment[]>;
}

const KEPT = 'attached files';

/** The files that will go with the next question; `kept` has them when the chat comes back. */
export function useAttachments(kept?: Map<string, unknown>): Attachments {
  const { t } = useTranslation('agent');
  const toast = useToast();
  const [list, setList] = useState(() => (kept?.get(KEPT) ?? []) as readonly ChatAttachment[]);
  // Read by who sends, before the next drawing.
  const current = useRef(list);
  const reading = useRef(new Set<Promise<void>>());

  const replace = useCallback(
    (next: readonly ChatAttachment[]) => {
      current.current = next;
      kept?.set(KEPT, next);
      setList(next);
    },
    [kept],
  );

  const add = useCallback(
    (files: Iterable<File>) => {
      const read = async (batch: File[]) => {
        const usable = batch.filter(isAttachable);
        const read = await Promise.all(usable.map(fileToAttachment));
        replace([...current.current, ...read.filter(attachment => attachment !== null)]);
        const skipped = [...batch.filter(file => !isAttachable(file)), ...usable.filter((_, index) => !read[index])];
        if (skipped.length) toast.info(t('chat.attachSkipped', { names: skipped.map(({ name }) => name).join('、') }));
      };
      const batch = read([...files]).finally(() => reading.current.delete(batch));
      reading.current.add(batch);
    },
    [replace, t, toast],
  );

  return useMemo(
    () => ({
      list,
      add,
      replace,
      remove: id => replace(current.current.filter(attachment => attachment.id !== id)),
      settled: async () => {
        while (reading.current.size) await Promise.all(reading.current);
        return current.current;
      },
    }),
    [list, add, replace],
  );
}

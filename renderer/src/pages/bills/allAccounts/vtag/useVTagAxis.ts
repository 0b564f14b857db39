import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { useVirtualTags } from '#page/api/useVirtualTags.ts';
import { usePatchParams } from '#page/billParts/address/usePatchParams.ts';

/** In the address as long as nobody chose a virtual tag: the first one is meant. */
const FIRST = '*';

/** Whether the view takes the bill apart by a virtual tag, and by which. */
export function useVTagAxis() {
  const [params] = useSearchParams();
  const patch = usePatchParams();
  const asked = params.get('vtag') ?? '';
  const isOn = asked !== '';
  /** Comes back when the virtual tags are turned on again. */
  const [last, setLast] = useState(asked || FIRST);
  if (isOn && asked !== last) setLast(asked);
  const read = useVirtualTags();
  const keys = (read.data?.data?.list ?? []).map(({ key }) => key);
  const isThere = asked !== FIRST && (!read.data || keys.includes(asked));
  return {
    isOn,
    setOn: (on: boolean) => patch({ vtag: on ? last : null }),
    key: isThere || !isOn ? asked : (keys[0] ?? ''),
    setKey: (vtag: string) => patch({ vtag }),
    keys,
    read,
  };
}

export type VTagAxis = ReturnType<typeof useVTagAxis>;

import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { useVirtualTags } from '#page/api/useVirtualTags.ts';

/** Whether the view takes the bill apart by a virtual tag, and by which. */
export function useVTagAxis() {
  const [params] = useSearchParams();
  const asked = params.get('vtag') ?? '';
  const [isOn, setOn] = useState(asked !== '');
  const [chosen, setKey] = useState(asked);
  const read = useVirtualTags();
  const keys = (read.data?.data?.list ?? []).map(({ key }) => key);
  // It may be gone, or go by another name by now.
  const key = !read.data || keys.includes(chosen) ? chosen : '';
  return { isOn, setOn, key: isOn ? key || keys[0] || '' : '', setKey, keys, read };
}

export type VTagAxis = ReturnType<typeof useVTagAxis>;

const ALLOCATION = /^\/allocation(?:\/domain\/([^/?#]+))?(?:[/?#]|$)/;

export const isAllocation = (path: string): boolean => ALLOCATION.test(path);

/** The organisation that a page of cost allocation shows. */
export function openDomain(path = ''): string | undefined {
  const id = ALLOCATION.exec(path)?.[1];
  return id && decodeURIComponent(id);
}

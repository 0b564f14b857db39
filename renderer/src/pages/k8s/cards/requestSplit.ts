/** What pods can have of a resource, and what becomes of it. */
export interface RequestSplit {
  usedPercent: number;
  /** Reserved, but not used. */
  overPercent: number;
  over: number;
  spare: number;
}

/** Nothing can be said of a cluster that offers nothing. */
export function requestSplit(allocatable: number, request: number, usage: number): RequestSplit | undefined {
  if (allocatable <= 0) return undefined;
  return {
    usedPercent: (usage / allocatable) * 100,
    overPercent: (Math.max(0, Math.min(request, allocatable) - usage) / allocatable) * 100,
    over: Math.max(0, request - usage),
    spare: Math.max(0, allocatable - request),
  };
}

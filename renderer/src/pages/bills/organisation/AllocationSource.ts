/** Where a bill comes from. */
export interface AllocationSource {
  domainId: string;
  /** Absent: the whole organisation. */
  unitId: string | undefined;
  rulesetId: string;
  currency: string;
}

import { pathTo } from '#common/pathTo.ts';
import type { VTagKeyMode } from '#common/accountRecords.ts';
import type { BillIncludes, Dimension, List } from '#common/billRecords.ts';
import { filled, query, read, remove, write } from './engineCalls.ts';

export interface VTagValue {
  id: string;
  value: string;
  desc?: string;
}

export interface VTagKey {
  keyId: string;
  /** The name, which bill requests put behind "vtag::". */
  key: string;
  desc?: string;
  values?: List<VTagValue>;
}

/** Gives a value to listed units of an account, or to all that match its filters. */
export interface VTagMappingGroup {
  groupId: string;
  groupName: string;
  accountId: string;
  accountName: string;
  accountType: string;
  keyId: string;
  valId: string;
  value: string;
  /** Empty for a group that goes by its filters. */
  mrns?: List<string>;
  includes?: BillIncludes | null;
  /** "Updating", "Failed", or anything else once it is applied. */
  status: string;
  error?: string;
  updatedAt: string;
  /** Months rewritten so far, and all that have to be. */
  processed?: number;
  totalCount?: number;
}

export interface VTagResourceRow {
  mrn: string;
  resourceId?: string;
  alias?: string;
  dimList?: List<Dimension>;
  dimListId?: string;
  lastMonth?: string;
  vTagList?: List<{ keyId: string; key?: string; valueId: string; value?: string }>;
}

export interface VTagResourceRequest {
  accountId: string;
  keyId: string;
  /** "" for every month. */
  month: string;
  scope: { paginator: { page: number; pageSize: number } };
  includes: BillIncludes;
  /** Only units without a value of this key. */
  excludeTaggedKeyId?: string;
  /** Only units with this value. */
  onlyValId?: string;
  search?: string;
  sortBy?: string;
  sortDesc?: boolean;
}

export interface VTagResourcePage {
  list?: List<VTagResourceRow>;
  total?: number;
  /** The rows are combinations of dimensions, not resources. */
  byDimList?: boolean;
  sameDims?: List<string>;
}

/** By cost. */
export interface VTagCoverage {
  supported?: boolean;
  coverage?: {
    assigned: number;
    total: number;
    months?: List<{ month: string; assigned: number; total: number }>;
  } | null;
}

export interface VTagMappingGroupUpdate {
  /** "" creates a group. */
  id: string;
  name: string;
  month: string;
  keyId: string;
  valId: string;
  accountId: string;
  includes: BillIncludes;
  mrns: string[];
  overrideExisting: boolean;
  inline: boolean;
  byDimList: boolean;
  units?: { id: string; dimList: Dimension[] }[];
}

const key = (keyId: string) => pathTo`/v1/qan/vt/key/${keyId}`;
const groups = '/v1/qan/vt/mapping/groups';

export const VtService = {
  getVTagCoverage: (req: { accountId: string; keyId: string; start?: string; end?: string; byMonth?: boolean }) =>
    filled(query<VTagCoverage>('/v1/qan/vt/coverage', req), {
      coverage: { assigned: 0, total: 0, months: [{ assigned: 0, total: 0 }] },
    }),
  listVTags: () => read<{ list?: List<VTagKey> }>('/v1/qan/vt'),
  setVTagKeyMode: (accountId: string, vTagKeyId: string, mode: VTagKeyMode) =>
    write(pathTo`/v1/qan/vt/account/${accountId}/key/${vTagKeyId}/mode`, { mode }),
  createVTag: (req: { key: string; values: string[] }) => write('/v1/qan/vt', req),
  getVTags: (keyId: string) => read(key(keyId)),
  /** `desc` is the new name. */
  updateVTagKey: (keyId: string, req: { desc: string }) => write(key(keyId), req),
  deleteVTagKey: (keyId: string) => remove(key(keyId)),
  addVTagValues: (keyId: string, req: { values: string[] }) => write(`${key(keyId)}/value`, req),
  /** `desc` is the new name. */
  updateVTagValue: (keyId: string, valId: string, req: { desc: string }) =>
    write(pathTo`${key(keyId)}/value/${valId}`, req),
  deleteVTagVal: (keyId: string, valId: string) => remove(pathTo`${key(keyId)}/value/${valId}`),
  /** Empty ids match any. */
  listVTagMappingGroups: (req: { accountId: string; keyId: string; valId: string }) =>
    query<{ list?: List<VTagMappingGroup> }>(groups, req),
  restartVTagMappingGroupsJob: (req: { groupId: string; month: string }) => write(`${groups}/restart`, req),
  materializeVTagMappingGroup: (req: { groupId: string }) => write(`${groups}/materialize`, req),
  getVTagMappingGroupDetail: (req: object) => query(`${groups}/detail`, req),
  getVTagMappingAccountDetail: (req: object) => query(`${groups}/account-detail`, req),
  updateVTagMappingGroup: (req: VTagMappingGroupUpdate) => write<{ groupId?: string }>(`${groups}/update`, req),
  deleteVTagMappingGroup: (groupId: string) => remove(pathTo`${groups}/${groupId}`),
  listVTagResourceRaw: (req: VTagResourceRequest) =>
    filled(query<VTagResourcePage>('/v1/qan/vt/resource/raw', req), { total: 0 }),
  listVTagResourceWithGroup: (req: object) => query('/v1/qan/vt/resource/group', req),
};

import type { ApiRequest, ApiResponse } from '#bridge/api.ts';

type Answer = (request: ApiRequest) => Partial<ApiResponse> | Promise<Partial<ApiResponse>>;

/**
 * For tests: stands where the host is. Records what is asked of it and answers, by default, with an empty success. Its
 * one workspace is of the given type. As over the bridge, answers are copies; who measures the page hands them over as
 * they are.
 */
export function fakeEngine(
  answer: Answer = () => ({}),
  workspace: 'local' | 'remote' = 'local',
  handOver: (response: ApiResponse) => ApiResponse = structuredClone,
) {
  const requests: ApiRequest[] = [];
  const cancelled: string[] = [];
  const files: unknown[] = [];
  const save = async (request: unknown) => {
    files.push(request);
    return { ok: true, filePath: '/tmp/bill' };
  };
  const qan = {
    api: {
      async request(request: ApiRequest): Promise<ApiResponse> {
        requests.push(request);
        return handOver({ status: 200, data: { code: 0, data: {} }, ...(await answer(request)) });
      },
      cancel: (id: string) => void cancelled.push(id),
    },
    bills: { exportBillExcel: save },
    workspace: {
      list: async () => [{ id: workspace, name: workspace, type: workspace }],
      getActive: async () => workspace,
      getLastUsed: async () => workspace,
      sessions: async () => [workspace],
      onChanged: () => () => {},
    },
  };
  Object.assign(window, { qan });
  /** What was asked, as "METHOD path". */
  const calls = () => requests.map(({ method, path }) => `${method} ${path}`);
  return { requests, cancelled, files, calls };
}

/** A success that holds this data. */
export const success = (data: unknown) => ({ data: { code: 0, data } });

export type RecordedRequest = {
  requestId: string;
  at: string;
  method: string;
  path: string;
  query: string;
  signedIn: boolean;
  accessId: string | undefined;
  body: unknown;
  status: number;
};

/** The calls that reached the engine, kept for a test that asks. */
export class RequestLog {
  static readonly limit = 5000;
  readonly requests: RecordedRequest[] = [];

  add(request: RecordedRequest): void {
    this.requests.push(request);
    if (this.requests.length > RequestLog.limit) this.requests.shift();
  }
}

// Model vendors for tests and trials: one server on this machine that speaks all their protocols.
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { listen } from '../../testing/listen.ts';
import { demoReply } from './demoModel.ts';
import { chatCompletions } from './protocols/chatCompletions.ts';
import type { Protocol, Question, ReplyPart } from './protocols/conversation.ts';
import { converse } from './protocols/converse.ts';
import { gemini } from './protocols/gemini.ts';
import { messages } from './protocols/messages.ts';
import { responses } from './protocols/responses.ts';
import { scriptedReply, type Reply } from './scriptedReply.ts';

/**
 * What the server keeps of a request. `path` is the raw URL with its query, so a test can tell
 * `?alt=sse` from a plain call.
 */
export interface VendorRequest {
  method: string;
  path: string;
  headers: IncomingMessage['headers'];
  body: unknown;
  /** What a model was asked; absent when the request was for something else. */
  question?: Question;
  /** When the first piece of the answer left, in milliseconds since the epoch. */
  firstPieceAt?: number;
}

export interface FakeVendor {
  /** The server's origin. Every vendor's paths lie below it, after any prefix. */
  url: string;
  /**
   * The live array that the server pushes to. Clear it by setting its length, as a copy would no
   * longer follow the server.
   */
  requests: VendorRequest[];
  /** What models were asked, in order. */
  questions(): Question[];
  stop(): Promise<void>;
}

/** Answers a question in place of the prompt's script and the demonstration model; undefined leaves it to them. */
export type Answering = (question: Question) => Reply | undefined;

interface VendorOptions {
  answer?: Answering;
  port?: number;
}

const MODELS = ['demo-model', 'demo-model-mini'];
/**
 * Matched against the path without its query, and tied to the end only, so that a host or version
 * in front does not matter. For the same reason `/v1/messages/count_tokens` is not taken for a
 * question.
 */
const PROTOCOLS: [RegExp, Protocol][] = [
  [/\/chat\/completions$/, chatCompletions],
  [/\/responses$/, responses],
  [/\/messages$/, messages],
  [/:(?:streamGenerateContent|generateContent)$/, gemini],
  [/\/converse(?:-stream)?$/, converse],
];

/**
 * The order matters: a path ending in `/v1beta/models` also ends in `/models`, so the narrower
 * test has to come first.
 */
function listing(path: string): object | undefined {
  if (path.endsWith('/v1beta/models')) return { models: MODELS.map(id => ({ name: `models/${id}` })) };
  if (path.endsWith('/models')) return { object: 'list', data: MODELS.map(id => ({ id, object: 'model' })) };
  if (path.endsWith('/inference-profiles')) {
    return { inferenceProfileSummaries: [{ inferenceProfileId: MODELS[0], status: 'ACTIVE' }] };
  }
  if (path.endsWith('/foundation-models')) {
    return { modelSummaries: MODELS.map(modelId => ({ modelId, inferenceTypesSupported: ['ON_DEMAND'] })) };
  }
  return undefined;
}

/** A key or a model that says what is wrong with it is refused as a vendor would. */
function refusalOf(request: VendorRequest): [number, string] | undefined {
  // The path is searched as well, so a key sent in the query counts. A header that is absent
  // becomes the text "undefined", which does not match.
  const keys = [
    request.headers.authorization,
    request.headers['x-api-key'],
    request.headers['api-key'],
    request.headers['x-goog-api-key'],
    request.path,
  ];
  if (keys.some(key => String(key).includes('wrong'))) return [401, 'Incorrect API key provided'];
  const model = request.question?.model;
  if (model?.includes('missing')) return [404, `The model ${model} does not exist`];
  if (model?.includes('busy')) return [429, 'Too many requests'];
  return undefined;
}

/**
 * A rough count of four characters to a token, rounded up: 10 characters give 3, an empty text
 * gives 0.
 */
const tokens = (value: string) => Math.ceil(value.length / 4);

async function reply(request: VendorRequest, protocol: Protocol, response: ServerResponse, answer: Answering) {
  const question = request.question!;
  // The caller's answer goes first, then a script in the prompt, then the demonstration model. A
  // step passes the question on by returning null or undefined.
  const answered = answer(question) ?? scriptedReply(question) ?? demoReply(question);
  // A reply with a status is a refusal; otherwise it is a sequence of parts to be sent.
  if ('status' in answered) {
    response.writeHead(answered.status, { 'content-type': 'application/json' });
    response.end(JSON.stringify(protocol.refusal(answered.status, answered.message)));
    return;
  }
  // For "Be brief." and a prompt of 31 characters this is 40 characters, so 10 tokens. With more
  // turns, the commas of join() count too.
  const input = tokens(question.system + question.turns.map(turn => turn.text).join());
  const said: ReplyPart[] = [];
  // A function, since the output grows with `said`: it has to be called after the parts have run
  // out to give the final figure.
  const usage = () => ({ input, output: tokens(JSON.stringify(said)) });
  // Notes a part in `said` before passing it on, so usage() covers what the protocol has drawn so
  // far. It ends early once the client has gone, which also ends a long reply.
  const parts = (async function* () {
    for await (const part of answered) {
      if (response.destroyed) return;
      said.push(part);
      yield part;
    }
  })();
  if (!question.streams) {
    // The empty loop is needed: drawing the parts is what fills `said`, which whole() and usage()
    // read next.
    for await (const _part of parts);
    response.writeHead(200, { 'content-type': 'application/json' });
    response.end(JSON.stringify(protocol.whole(question, said, usage())));
    return;
  }
  // Sent at once, so that the client sees the stream open even while the first part is still
  // awaited.
  response.writeHead(200, { 'content-type': protocol.streamType }).flushHeaders();
  for await (const piece of protocol.stream(question, parts, usage)) {
    // Opening events leave before a part has been drawn, when `said` is still empty, and so do not
    // set the time. `??=` keeps the first value.
    if (said.length) request.firstPieceAt ??= performance.timeOrigin + performance.now();
    response.write(piece);
  }
  response.end();
}

export async function startFakeVendor({ answer = () => undefined, port = 0 }: VendorOptions = {}): Promise<FakeVendor> {
  const requests: VendorRequest[] = [];
  const respond = async (incoming: IncomingMessage, response: ServerResponse) => {
    const { method = '', url = '', headers } = incoming;
    const path = url.replace(/\?.*$/s, '');
    const content = await text(incoming);
    const body = content ? (JSON.parse(content) as unknown) : undefined;
    const protocol = method === 'POST' ? PROTOCOLS.find(([pattern]) => pattern.test(path))?.[1] : undefined;
    const request: VendorRequest = { method, path: url, headers, body, question: protocol?.read(body as never, url) };
    // Recorded before refusals are decided, so refused requests show up in `requests` and, if they
    // held a question, in questions().
    requests.push(request);
    const send = (status: number, data: unknown) =>
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(data));
    const refusal = refusalOf(request);
    // A path without a protocol, such as a list of models, is refused in the chat completions
    // form.
    if (refusal) return send(refusal[0], (protocol ?? chatCompletions).refusal(...refusal));
    if (protocol) return reply(request, protocol, response, answer);
    if (path.endsWith('/count_tokens')) return send(200, { input_tokens: tokens(content) });
    const list = method === 'GET' ? listing(path) : undefined;
    return send(list ? 200 : 404, list ?? { error: { message: `Nothing at ${method} ${path}` } });
  };
  const server = createServer((incoming, response) => {
    // Covers a body that is not JSON as well as a reply that throws midway. The headers may be out
    // by then, so the connection is cut instead of a status being sent.
    respond(incoming, response).catch((error: unknown) => {
      console.error('[vendor]', error);
      response.destroy();
    });
  });
  return {
    url: `http://127.0.0.1:${await listen(server, port)}`,
    requests,
    // flatMap drops the requests that asked no model, as their question becomes an empty list.
    questions: () => requests.flatMap(({ question }) => question ?? []),
    stop: () =>
      new Promise(resolve => {
        // close() takes no new connections but calls back only when the open ones have ended;
        // cutting those next keeps a waiting client or an unfinished stream from holding up the
        // test.
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

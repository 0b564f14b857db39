import { isWriteRoute } from '#common/isWriteRoute.ts';

const ID = '[^/]+';
const ASKED = ['bills?', 'usage', 'resources?', '(?:list|get)-resource-[a-z-]+', 'k8s/(?!detect|prom/)[a-z-]+'];
/** POST calls that ask about bills and resources. A few calls that write match as well; `isQuestion` refuses those. */
const QUESTION = new RegExp(
  `^/v1/qan/(?:prov(?:/account/${ID})?|domain/${ID}(?:/unit/${ID})?|shared)/(?:${ASKED.join('|')})(?:/.*)?$`,
);

/**
 * Whether a request only asks. The model may come to know what opens the bridge, so nobody can change anything through
 * it: what isn't known as a question is refused.
 */
export function isQuestion(method: string, target: string): boolean {
  const pathname = decodeURIComponent(new URL(target, 'http://engine').pathname);
  // The one call of this kind that removes something.
  if (method === 'GET') return !pathname.includes('/clean-overdue');
  return QUESTION.test(pathname) && !pathname.includes('//') && !isWriteRoute(target);
}

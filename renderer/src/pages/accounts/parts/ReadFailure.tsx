import { errorMessage } from '#page/api/errorMessage.ts';
import { StatePanel, type StatePanelProps } from '#page/components/StatePanel.tsx';

interface ReadFailureProps extends Pick<StatePanelProps, 'action' | 'variant' | 'className'> {
  error: unknown;
  onRetry: () => unknown;
}

/** Says in its place why something couldn't be read, so that it isn't taken for missing. */
export function ReadFailure({ error, ...props }: ReadFailureProps) {
  return <StatePanel kind="error" description={errorMessage(error)} {...props} />;
}

import { errorMessage } from '#page/api/errorMessage.ts';
import { StatePanel, type StateVariant } from '#page/components/StatePanel.tsx';

interface ReadFailureProps {
  error: unknown;
  onRetry: () => unknown;
  variant?: StateVariant;
  className?: string;
}

/** Says in its place why something couldn't be read, so that it isn't taken for missing. */
export function ReadFailure({ error, ...props }: ReadFailureProps) {
  return <StatePanel kind="error" description={errorMessage(error)} {...props} />;
}

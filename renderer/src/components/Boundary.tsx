import { Component, type ReactNode } from 'react';
import { StatePanel } from './StatePanel.tsx';

interface BoundaryProps {
  /** A change of it clears a failure. */
  resetKey?: unknown;
  /** Stands beside the retry button. */
  homeAction?: ReactNode;
  /** Stands in place of what failed, instead of a message with a way to go on. */
  fallback?: ReactNode;
  children?: ReactNode;
}

interface BoundaryState {
  failure: { thrown: unknown } | null;
  resetKey: unknown;
}

/** Code that couldn't be loaded is only asked for again by a page that begins anew. */
const lacksCode = (thrown: unknown) => thrown instanceof TypeError && /dynamically imported/.test(thrown.message);

/** Contains a failure while rendering to what it holds; the rest of the window goes on. */
export class Boundary extends Component<BoundaryProps, BoundaryState> {
  override state: BoundaryState = { failure: null, resetKey: this.props.resetKey };

  static getDerivedStateFromError(thrown: unknown): Partial<BoundaryState> {
    return { failure: { thrown } };
  }

  static getDerivedStateFromProps({ resetKey }: BoundaryProps, state: BoundaryState): Partial<BoundaryState> | null {
    return Object.is(resetKey, state.resetKey) ? null : { resetKey, failure: null };
  }

  override render() {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    if (this.props.fallback !== undefined) return this.props.fallback;
    return (
      <StatePanel
        kind="crash"
        variant="page"
        error={failure.thrown}
        action={this.props.homeAction}
        onRetry={() => (lacksCode(failure.thrown) ? window.location.reload() : this.setState({ failure: null }))}
      />
    );
  }
}

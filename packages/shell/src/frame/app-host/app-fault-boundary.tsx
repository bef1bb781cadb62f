import { Component, type ReactNode } from 'react';

export interface AppFaultBoundaryProps {
  /** Drawn in the app's place after a fault. */
  fallback(error: unknown): ReactNode;
  children: ReactNode;
}

/** A fault of one app takes only its own area: the rail stays, and the next opening draws the app anew. */
export class AppFaultBoundary extends Component<
  AppFaultBoundaryProps,
  { hasFailed: boolean; error: unknown }
> {
  override state = { hasFailed: false, error: null };

  static getDerivedStateFromError(error: unknown) {
    return { hasFailed: true, error };
  }

  override render() {
    return this.state.hasFailed ? this.props.fallback(this.state.error) : this.props.children;
  }
}

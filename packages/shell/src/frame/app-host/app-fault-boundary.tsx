import { Component, type ReactNode } from 'react';

export interface AppFaultBoundaryProps {
  /** Returns what to draw instead of the app after an error. */
  fallback(error: unknown): ReactNode;
  children: ReactNode;
}

/**
 * If an app throws, only its own area is replaced: the rail stays, and the app is drawn again when it is next opened.
 */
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

import { Component, type ReactNode } from 'react';

export interface AppFaultBoundaryProps {
  /** Drawn in the app's place after a fault. */
  fallback: ReactNode;
  children: ReactNode;
}

/** A fault of one app takes only its own area: the rail stays, and the next opening draws the app anew. */
export class AppFaultBoundary extends Component<AppFaultBoundaryProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render() {
    return this.state.hasFailed ? this.props.fallback : this.props.children;
  }
}

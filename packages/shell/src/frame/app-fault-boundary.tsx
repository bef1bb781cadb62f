import { Component, type ReactNode } from 'react';

/** A fault of one app empties its own area alone: the rail stays, and the next opening draws the app anew. */
export class AppFaultBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render() {
    return this.state.hasFailed ? null : this.props.children;
  }
}

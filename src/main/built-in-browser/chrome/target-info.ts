/** Chrome's description of a target. A tab is a target of the type "page". */
export interface TargetInfo {
  readonly targetId: string;
  readonly type: string;
  readonly url: string;
  readonly title: string;
  /** The target whose page opened this one. */
  readonly openerId?: string;
}

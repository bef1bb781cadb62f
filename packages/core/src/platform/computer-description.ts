/** This installation of the program, as it is registered at the site. */
export interface ComputerDescription {
  /** A UUID that was made at the first start and is stored on the computer. */
  readonly key: string;
  readonly name: string;
  /** The types of requests for folders that this build supports. */
  readonly kinds: readonly string[];
  readonly abilities: readonly ('wsl' | 'browser')[];
  /** The types of requests for the browser that this build supports. Empty if Google Chrome was not found. */
  readonly browserKinds: readonly string[];
}

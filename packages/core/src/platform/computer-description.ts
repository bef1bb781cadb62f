/** This installation of the program, as the site knows it. */
export interface ComputerDescription {
  /** A UUID, made once and kept on the computer. */
  readonly key: string;
  readonly name: string;
  /** The Folder Request kinds that it carries out. */
  readonly kinds: readonly string[];
  readonly abilities: readonly ('wsl' | 'browser')[];
  /** The Browser Request kinds that it carries out; empty while no Google Chrome is found. */
  readonly browserKinds: readonly string[];
}

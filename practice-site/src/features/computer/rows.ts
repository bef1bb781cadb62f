declare module '../../kit/feature' {
  interface SiteRows {
    computerReports: ComputerReportRow;
    signingKeys: SigningKeyRow;
  }
}

/** What a Computer last said of itself and the sync does not carry. Its id is that of its `computers` row. */
export interface ComputerReportRow {
  id: string;
  personId: string;
  key: string;
  kinds: string[];
  abilities: string[];
  browserKinds: string[];
}

export interface SigningKeyRow {
  id: string;
  privateKeyPem: string;
}

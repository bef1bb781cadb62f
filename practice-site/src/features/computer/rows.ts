declare module '../../kit/feature' {
  interface SiteRows {
    computerReports: ComputerReportRow;
    signingKeys: SigningKeyRow;
  }
}

/** What a Computer last reported, apart from what its synced `computers` row holds. Both have the same id. */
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

/** What may be told of a request for tokens that Google has refused: which of its parts were right, without what stood in them. */
export const TOKEN_CHECKS = [
  'clientIdPresent',
  'codePresent',
  'redirectUriMatches',
  'grantTypeAuthorizationCode',
  'verifierPresent',
  'clientSecretPresent',
  'formEncoded',
] as const

/** The session of a user of one business with the account service. It opens no business and moves no records. */
export interface GoogleAccountStatus {
  /** `saved`: there is a session, and nobody has asked the service yet whether it still holds. */
  status: 'signed-out' | 'signing-in' | 'signed-in' | 'saved' | 'expired'
  busy: boolean
  accountId: string | null
  expiresAt: string | null
  /** English; `messageCode` is what a page goes by. */
  message: string | null
  messageCode: string | null
  errorCode: string | null
  cloudSync: false
  progressStage: string | null
  diagnostic: object | null
  offline: boolean
}

/** Only the account at the service is deleted: no records here, and none of a company. */
export interface AccountDeletionReview {
  token: string
  expiresAt: string
  accountId: string
  scope: 'account-identity-and-sessions'
  localRecordsDeleted: false
  businessCloudDataDeleted: false
}
export interface AccountDeletionReceipt {
  serverAccountDeleted: true
  localRecordsDeleted: false
  businessCloudDataDeleted: false
  scope: 'account-identity-and-sessions'
  receiptId: string
  deletedAt: string
  retainedBillingRecords: number
  securityReceiptRetained: true
}

/** What became of the file with which Google knows this program. */
export type ClientImported = { cancelled: true } | { configured: true } | { configured: false; errorCode: string; diagnostic: object }

// A page of what a check has found, with what the records say to it.
import type { FolderKind, FolderResults } from '../../shared/folder-import.ts'
import type { InvoiceFolderScan } from './folder-scan.ts'
import type { SalesReview } from './sales-review.ts'

export const GROUPS_ON_A_PAGE = 20

interface Asked {
  page?: number
  kind?: FolderKind | 'all'
  customerOnly?: boolean
  customerGroupPage?: number
}

interface Business {
  /** Without it all about sales is empty. */
  review: SalesReview | undefined
  localSave: boolean
  name: string
}

export function resultsPage(
  scan: InvoiceFolderScan,
  { review, localSave, name }: Business,
  { page = 0, kind = 'all', customerOnly = false, customerGroupPage = 0 }: Asked = {},
): FolderResults {
  const found = scan.page(page, kind, review, customerOnly)
  const groups = [...(review?.customerGroups.values() ?? [])]
  const groupPages = Math.max(1, Math.ceil(groups.length / GROUPS_ON_A_PAGE))
  const groupPage = Math.min(customerGroupPage, groupPages - 1)
  const seller = review?.unmatchedSeller
  return {
    ...found,
    rows: found.rows.map(row => {
      const reason = review?.salesReviewReasons.get(row.id)
      const detail = review?.customerReviewDetails.get(row.id)
      return {
        ...row,
        ...(reason && { salesReviewReason: reason }),
        ...(detail && { customerReviewDetail: detail }),
        open: row.open && reason !== 'purchaseInvoice',
      }
    }),
    localSave,
    salesBatchAvailable: (review?.withUnspecifiedVAT ?? 0) > 0,
    salesReadyCount: review?.readyCount ?? 0,
    salesCustomerReviewCount: review?.customerReviewCount ?? 0,
    salesCustomerGroupCount: groups.length,
    customerGroupPage: groupPage,
    customerGroupPages: groupPages,
    salesCustomerGroups: groups.slice(groupPage * GROUPS_ON_A_PAGE, (groupPage + 1) * GROUPS_ON_A_PAGE),
    unspecifiedVatCount: review?.unspecifiedVatCount ?? 0,
    salesReadyCountWithUnspecifiedVAT: review?.withUnspecifiedVAT ?? 0,
    salesReadyTotalPence: review?.readyTotalPence ?? 0,
    salesReadyTotalWithUnspecifiedVATPence: review?.readyTotalWithUnspecifiedVATPence ?? 0,
    ...(seller && { unmatchedSeller: seller, openCompanyName: name }),
  }
}

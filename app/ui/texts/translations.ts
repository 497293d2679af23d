import { addRows } from '../../shared/texts/dictionary.ts'
import { base } from '../../shared/texts/index.ts'

// The base of the page's table of texts, `ZRNTranslations`. Later scripts add the rows of their screens.
addRows(base)

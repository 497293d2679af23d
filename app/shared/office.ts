/** Somebody in a company or at a school, whose own name stands in the address or nowhere. Others have a manager, too. */
const OFFICE =
  /^(?:the )?(?:(?:&|and|of|accounts?|area|assistant|bar|branch|business|centre|club|contracts?|deputy|estates?|facilities|finance|general|head|hotel|maintenance|managing|office|operations|payments?|practice|project|property|purchas(?:e|ing)|regional|sales|school|shop|site|store) ){0,4}(?:accounts?|accounts? payable|admin(?:istrat(?:or|ion))?|bursar|chair(?:man|person|woman)?|clerk|customer|department|dept\.?|director|finance|head ?(?:teacher|master|mistress)|landlord|ledger|manager|occupiers?|office|officer|owner|principal|proprietor|purchasing|reception|resident|secretary|sir or madam|teacher|team|tenant|treasurer)$/i

export const isOffice = (name: string): boolean => OFFICE.test(name.trim())

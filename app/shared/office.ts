/** Somebody in a company or at a school, whose own name stands in the address or nowhere. Others have a manager, too. */
const OFFICE =
  /^(?:the )?(?:(?:&|and|of|accounts?|area|assistant|bar|branch|business|centre|chair|club|contracts?|deputy|estates?|facilities|finance|general|head|hotel|HR|ledger|maintenance|managing|office|operations|parish|payable|payments?|practice|project|property|purchas(?:e|ing)|regional|sales|school|shop|site|store) ){0,4}(?:accounts?|accounts? payable|admin(?:istrat(?:or|ion))?|bursar|caretaker|chair(?:man|person|woman)?|clerk|customer|department|dept\.?|directors?|finance|governors?|head ?(?:teacher|master|mistress)|home ?owner|householder|landlord|ledger|manager|occupiers?|office|officer|owner|principal|procurement|proprietor|purchasing|reception|resident|secretary|sir or madam|teacher|team|tenant|treasurer|trustees?|warden)$/i

export const isOffice = (name: string): boolean => OFFICE.test(name.trim())

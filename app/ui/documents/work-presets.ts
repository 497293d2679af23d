import type { Text } from '../../shared/texts/index.ts'

/** Descriptions of usual work, by trade. They go onto customer documents, which are English. */
export const presets = {
  Cleaning: ['Regular cleaning', 'Deep clean', 'End of tenancy clean', 'Window cleaning', 'Carpet cleaning'],
  Construction: ['Labour', 'Materials supplied', 'Site preparation', 'Plastering', 'Waste removal'],
  Gardening: ['Garden maintenance', 'Lawn cutting', 'Hedge trimming', 'Planting', 'Green waste removal'],
  IT: ['Technical support', 'Software development', 'Equipment set-up', 'Website maintenance'],
  Automotive: ['Vehicle repair', 'Servicing', 'Parts supplied', 'MOT preparation'],
  Beauty: ['Treatment', 'Haircut and styling', 'Products supplied', 'Manicure'],
  Consulting: ['Consultation', 'Advisory work', 'Report preparation', 'Workshop'],
  Retail: ['Goods supplied', 'Delivery', 'Custom order'],
  Hospitality: ['Catering', 'Event service', 'Accommodation'],
  Other: ['Work carried out', 'Goods supplied', 'Call-out'],
  Transport: ['Delivery', 'Driver hire', 'Removals', 'Courier service'],
  Maintenance: ['Repair work', 'Planned maintenance', 'Emergency call-out', 'Painting and decorating'],
  Care: ['Care visit', 'Companionship', 'Childcare'],
  Education: ['Lesson', 'Course', 'Teaching materials'],
  Creative: ['Design work', 'Photography', 'Editing', 'Copywriting'],
  Security: ['Guarding', 'Event security', 'Alarm inspection'],
  Pets: ['Dog walking', 'Grooming', 'Pet sitting'],
  Fitness: ['Personal training', 'Group class', 'Training plan'],
  Administration: ['Administrative support', 'Data entry', 'Bookkeeping support'],
  Rentals: ['Equipment hire', 'Vehicle hire', 'Room hire'],
} as const satisfies { readonly [Trade in Text]?: readonly string[] }

import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import { productCatalog, type ToolDescriptor } from '@/utils/productCatalog'

/** Builds the texts on each access, so that they use the centre's current word for its members. */
const speaking = (tool: ToolDescriptor): ToolDescriptor => ({
  ...tool,
  get title() {
    return applyCurrentMemberTitle(tool.title)
  },
  get description() {
    return applyCurrentMemberTitle(tool.description)
  },
})

const extensions = productCatalog.extensions.map(speaking)

export const toolCatalog = {
  categories: productCatalog.categories,
  extensions,
  tools: [...extensions, ...productCatalog.utilities] as ToolDescriptor[],
}

/**
 * Remembers no geometry, only that the window was maximized; the real keeper asks for the
 * framework's binary.
 */
export default ({ defaultWidth = 0, defaultHeight = 0 }) => ({
  width: defaultWidth,
  height: defaultHeight,
  manage: (window: { maximize(): void }) => window.maximize(),
})

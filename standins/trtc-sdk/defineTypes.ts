/** The SDK's own classes of call parameters. */
export class Rect {
  /**
   * The parameters become public fields, so an empty call gives a rectangle with all sides at 0.
   */
  constructor(
    public left = 0,
    public top = 0,
    public right = 0,
    public bottom = 0,
  ) {}
}

/**
 * Takes no arguments: a new one holds these defaults until its fields are assigned.
 */
export class TRTCVideoEncParam {
  videoResolution = 112
  resMode = 0
  videoFps = 15
  videoBitrate = 1200
  minVideoBitrate = 0
  enableAdjustRes = false
}

export class TRTCScreenCaptureProperty {
  constructor(
    public enableCaptureMouse = true,
    public enableHighLight = true,
    public enableHighPerformance = true,
    public highLightColor = 0,
    public highLightWidth = 0,
    public enableCaptureChildWindow = false,
  ) {}
}

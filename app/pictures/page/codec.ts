// Runs in a window that nobody sees. The main side hands over the text of each function, so they can only use what they are
// given, and the picture that the first one keeps.

interface Kept {
  picture: ImageBitmap
}

/** Takes in a picture; answers its size, or nothing where it is no complete picture or has too many pixels. */
export async function open(file: string, type: string, mostPixels: number) {
  const image = new Image()
  await new Promise(resolve => {
    for (const end of ['load', 'error']) image.addEventListener(end, resolve)
    image.src = `data:${type};base64,${file}`
  })
  // The size is known before the picture takes any memory.
  const { naturalWidth: width, naturalHeight: height } = image
  if (width * height < 1 || width * height > mostPixels) return null
  try {
    const picture = await createImageBitmap(new Blob([Uint8Array.fromBase64(file)]))
    Object.assign(globalThis, { picture })
    return { width, height }
  } catch {
    return null
  }
}

export async function jpeg({ width, height }: { width: number; height: number }, quality: number) {
  const { picture } = globalThis as unknown as Kept
  const smaller = await createImageBitmap(picture, { resizeWidth: width, resizeHeight: height, resizeQuality: 'high' })
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
  // What is transparent would turn black.
  context.fillStyle = 'white'
  context.fillRect(0, 0, width, height)
  context.drawImage(smaller, 0, 0)
  const file = await canvas.convertToBlob({ type: 'image/jpeg', quality: quality / 100 })
  return new Uint8Array(await file.arrayBuffer()).toBase64()
}

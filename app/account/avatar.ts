import { tr } from "../shell/i18n";

const LONGEST_SIDE = 512;
const QUALITY = 0.86;

/** The size of a photo whose longer side has at most 512 pixels. It is never enlarged. */
function avatarSize(width: number, height: number): { width: number; height: number } {
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  const pixels = (side: number) => Math.max(1, Math.round(side * scale));
  return { width: pixels(width), height: pixels(height) };
}

function readFile(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () =>
      reject(
        reader.error ??
          new Error(tr("无法读取图片", "Could not read image", "Não foi possível ler a imagem")),
      );
    reader.readAsDataURL(file);
  });
}

async function decode(url: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = url;
  try {
    await image.decode();
  } catch {
    throw new Error(tr("无法解码头像图片", "Cannot decode this photo", "Não foi possível abrir esta foto"));
  }
  return image;
}

/** The photo made small enough to travel with the profile, as a JPEG data URL. */
export async function resizedAvatarData(file: Blob): Promise<string> {
  const image = await decode(await readFile(file));
  const canvas = document.createElement("canvas");
  const { width, height } = avatarSize(image.naturalWidth, image.naturalHeight);
  Object.assign(canvas, { width, height });
  const pen = canvas.getContext("2d");
  if (pen) {
    // JPEG has no transparency: what is clear would turn black.
    pen.fillStyle = "white";
    pen.fillRect(0, 0, width, height);
    pen.drawImage(image, 0, 0, width, height);
    const data = canvas.toDataURL("image/jpeg", QUALITY);
    if (data.startsWith("data:image/jpeg")) return data;
  }
  throw new Error(
    tr("无法处理头像图片", "Cannot process this photo", "Não foi possível processar esta foto"),
  );
}

interface VoiceNote {
  base64Data: string;
  durationSeconds: number;
}

export interface RunningRecording {
  stop: () => Promise<VoiceNote>;
  /** Nobody will hear it. */
  cancel: () => void;
}

/** Clear enough for a voice. At four times as much, which is usual, what takes ten minutes is too large to be sent. */
const SPEECH_BITS_PER_SECOND = 32_000;

/**
 * Listens to the microphone until it is told to stop. Refused where there is none, or the user wants no one to listen.
 * `onUnplugged` is told when nothing more is heard.
 */
export async function recordVoice(onUnplugged: () => void): Promise<RunningRecording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  for (const track of stream.getTracks()) track.onended = onUnplugged;
  const release = () => {
    for (const track of stream.getTracks()) track.stop();
  };
  const recorder = new MediaRecorder(stream, { audioBitsPerSecond: SPEECH_BITS_PER_SECOND });
  const chunks: Blob[] = [];
  recorder.ondataavailable = ({ data }) => chunks.push(data);
  // Also by itself, when the microphone was unplugged.
  const stopped = new Promise((resolve) => {
    recorder.onstop = resolve;
  });
  recorder.start();
  const startedAt = performance.now();

  return {
    stop: async () => {
      const durationSeconds = Math.round((performance.now() - startedAt) / 1000);
      recorder.stop();
      await stopped;
      release();
      return { durationSeconds, base64Data: await blobToBase64(new Blob(chunks, { type: "audio/webm" })) };
    },
    cancel: release,
  };
}

function blobToBase64(blob: Blob): Promise<string> {
  const reader = new FileReader();
  return new Promise((resolve, reject) => {
    reader.onload = () => resolve((reader.result as string).split(",")[1]);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
}

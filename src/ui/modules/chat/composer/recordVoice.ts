interface VoiceRecording {
  base64Data: string;
  durationSeconds: number;
}

export interface ActiveRecording {
  stop: () => Promise<VoiceRecording>;
  /** Stops recording and discards the result. */
  cancel: () => void;
}

/** Enough for speech. With the usual 128,000, a message of ten minutes would be too large to send. */
const SPEECH_BITS_PER_SECOND = 32_000;

/**
 * Records the microphone until `stop` or `cancel` is called. Fails if there is no microphone, or if the user doesn't
 * allow access to it. If the microphone is disconnected, `onUnplugged` is called.
 */
export async function recordVoice(onUnplugged: () => void): Promise<ActiveRecording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  for (const track of stream.getTracks()) track.onended = onUnplugged;
  const releaseMicrophone = () => {
    for (const track of stream.getTracks()) track.stop();
  };
  const recorder = new MediaRecorder(stream, { audioBitsPerSecond: SPEECH_BITS_PER_SECOND });
  const chunks: Blob[] = [];
  recorder.ondataavailable = ({ data }) => chunks.push(data);
  // Created before `stop` is called, because the recorder stops automatically when the microphone is disconnected.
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
      releaseMicrophone();
      return { durationSeconds, base64Data: await blobToBase64(new Blob(chunks, { type: "audio/webm" })) };
    },
    cancel: releaseMicrophone,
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

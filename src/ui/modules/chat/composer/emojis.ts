/** Some emojis end with the invisible character U+FE0F. Without it, they may be shown in black and white. */
export const EMOJI_CATEGORIES = [
  {
    id: "smileys",
    label: "Smileys",
    icon: "😀",
    emojis:
      "😀 😃 😄 😁 😆 😅 🤣 😂 🙂 🙃 😉 😊 😇 🥰 😍 🤩 😘 😗 😚 😙 😋 😛 😜 🤪 😝 🤑 🤗 🤭 🤫 🤔 🤐 🤨 😐 😑 😶 😏 😒 🙄 😬 🤥 😌 😔 😪 🤤 😴 😷 🤒 🤕 🤢 🤮 🤧 🥵 🥶 🥴 😵 🤯 🤠 🥳 😎 🤓 🧐 😕 😟 🙁 😮 😯 😲 😳 🥺 😦 😨 😰 😥 😢 😭 😱 😩 🥱 😤 😡".split(
        " ",
      ),
  },
  {
    id: "gestures",
    label: "Gestures",
    icon: "👍",
    emojis:
      "👍 👎 👌 ✌️ 🤞 🤟 🤘 🤙 👈 👉 👆 👇 ☝️ ✋ 🤚 🖐️ 👋 ✍️ 👏 🙌 🤲 🤝 🙏 💪 👊 ✊ 👀 🧠 🙋 🙆 🙅 🤷 🤦 💁 🙇".split(
        " ",
      ),
  },
  {
    id: "hearts",
    label: "Hearts & symbols",
    icon: "❤️",
    emojis:
      "❤️ 🧡 💛 💚 💙 💜 🤎 🖤 🤍 💔 💕 💖 💗 💓 ✅ ☑️ ✔️ ❌ ❎ ⚠️ ❗ ❕ ❓ ❔ ‼️ ⁉️ 💯 🔥 ⭐ 🌟 ✨ 💫 🎉 🎊 🏆 🥇 🏅 🎯 📌 📍 🔔 🔕 ⏱️ ⏰ ⏳ ⌛".split(
        " ",
      ),
  },
  {
    id: "work",
    label: "Work",
    icon: "💼",
    emojis:
      "💼 📁 📂 🗂️ 📄 📃 📑 📊 📈 📉 📝 🗒️ 🗓️ 📅 📆 📎 🖇️ ✏️ 🖊️ 🔍 🔒 🔓 🔑 💻 🖥️ 🖨️ 📱 📞 ✉️ 📧 📨 📥 📤 📬 📦 🧾 💰 💵 💳 🏦 🧮 ⚖️ 🏛️ 🏢 ☕ 🍵".split(
        " ",
      ),
  },
  {
    id: "misc",
    label: "Food & more",
    icon: "🍕",
    emojis:
      "🍕 🍔 🍟 🌮 🍜 🍛 🍚 🥗 🍞 🍎 🍌 🥭 🍇 🍓 🍪 🍩 🍰 🎂 🍫 🥤 ☀️ 🌙 ⛅ ☔ 🌈 🌸 🌹 🌻 🎁 🎈 🚗 ✈️ 🏠 🏖️ ⚽ 🏏 🎵 🎶 🐶 🐱".split(
        " ",
      ),
  },
];

/** Some end in the sign that asks for a coloured picture: it belongs to them. */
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

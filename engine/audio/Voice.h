#pragma once

#include <memory>

namespace Engine {

class AudioClip;
class AudioFile;

// A sound that is playing. The number of sounds that can be played at the same time is limited.
class Voice {
public:
    struct Settings {
        float volume = 1;
        float pitch = 1;
        float brightness = 1;
        bool loop = false;
        bool paused = false;
        bool operator==(const Settings&) const = default;
    };

    Voice();
    ~Voice();

    // Starts a clip. Returns null if all voices are in use or there is no audio output.
    static Voice* TryPlay(const AudioClip& clip, float from, const Settings& settings);
    // Updates the voice. Must be called in every frame.
    void Update(const Settings& settings);
    void Stop();
    // Releases the voice, which still plays the rest of its clip. The caller must not use it any more.
    void Release() { _isInUse = false; }

    // Ends the voices that were stopped and have faded out. Called in every frame.
    static void FinishStops();
    // Adds the next `seconds` of all voices to the recording.
    static void Record(float seconds);
    // Decodes a short clip in advance.
    static void Prepare(const AudioClip& clip);
    // Stops all voices that play the clip, because its samples are about to be deleted.
    static void Forget(const AudioClip& clip);

private:
    friend class Audio;
    bool IsFree() const;
    void Start(const AudioClip& clip, float from, const Settings& settings);
    void AddChunk(bool loop);
    void Refill();
    void Apply(const Settings& settings);
    void SetGain(float gain);
    void End();

    unsigned _source = 0;
    bool _isInUse = false;
    bool _isStopping = false;
    int _quietFrames = 0;    // frames since the voice was paused or stopped
    int _framesToSound = 0;  // frames until the voice may be heard
    float _gain = 1;
    const AudioClip* _clip = nullptr;
    std::unique_ptr<AudioFile> _file;  // the sound file of a clip that is decoded while it plays; otherwise null
    int _chunkCount = 0;               // decoded chunks that haven't been played yet
    Settings _settings;
};

}  // namespace Engine
